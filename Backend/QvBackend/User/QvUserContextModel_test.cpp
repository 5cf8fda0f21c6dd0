#include "QvBackend/User/QvUserContextModel.h"

#include "Backend/Console/testing/ReportRecorder.h"
#include "Backend/JSON/JSONData.h"
#include "Backend/Model/Subscription.h"
#include "Keys.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "support/Meanwhile.h"
#include "support/ScopedHome.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

class QvUserContextModelTest : public testing::Test
{
protected:
    const test::ReportRecorder recorder;
    const test::ScopedHome home;
    const std::string path = QvBackendFileManager::getUserContextFilePath();
};

TEST_F(QvUserContextModelTest, WithoutASettingsFileNothingIsSetAndOnlyTheApiKeyIsSaved)
{
    const QvUserContextModel context;
    EXPECT_FALSE(context.hasCommanderPort() || context.hasShopStartPageURL());
    EXPECT_TRUE(recorder.messages().empty());

    context.saveToFile();
    EXPECT_EQ(test::readFile(path), JSONData(R"({"fileFormatVersion": "1.0", "apiKey": ""})").getData());
}

TEST_F(QvUserContextModelTest, TheDefaultMergeKeyIsAPublicKeyInTheUsualForm)
{
    using namespace securefilesystem::crypto::keys;
    const auto text = QvUserContextModel().getMergeMicPublicKey();
    EXPECT_TRUE(IsPublicKey(DecodeKey(text)));
    EXPECT_EQ(EncodeKey(DecodeKey(text)), text);
}

TEST_F(QvUserContextModelTest, EverySettingIsReadAndWrittenBackInOrder)
{
    const std::string text = R"({"fileFormatVersion": "1.0", "apiKey": "a", "commanderPort": 0,
        "browserRemoteDebuggingPort": "-2", "disableBrowserProxyCheck": true, "shopStartPageURL": "b",
        "myLicensesPageURL": "c", "myAccountPageURL": "d", "webServiceBaseURL": "e", "approvedJavascriptBaseURL": "f",
        "approvedResourceBaseURL": "g", "disableOnlineCheck": true, "onlineCheckURL": "h", "browserUserAgent": "i",
        "contentKey": "j", "mergeMicPublicKey": "k"})";
    test::writeFile(path, text);

    const QvUserContextModel user;
    EXPECT_EQ(user.getAPIKey() + user.getShopStartPageURL() + user.getMyLicensesPageURL() + user.getMyAccountPageURL() +
                  user.getWebServiceBaseURL() + user.getApprovedJavascriptBaseURL() +
                  user.getApprovedResourceBaseURL() + user.getOnlineCheckURL() + user.getBrowserUserAgent() +
                  user.getContentKey() + user.getMergeMicPublicKey(),
              "abcdefghijk");
    EXPECT_TRUE(user.hasCommanderPort());
    EXPECT_EQ(user.getBrowserRemoteDebuggingPort(), -2);

    user.saveToFile();
    EXPECT_EQ(test::readFile(path), JSONData(text).getData());
}

TEST_F(QvUserContextModelTest, AFileWithASingleSettingIsValid)
{
    test::writeFile(path, R"({"webServiceBaseURL": "https://shop"})");
    const QvUserContextModel user;
    EXPECT_EQ(user.getWebServiceBaseURL(), "https://shop");
    EXPECT_EQ(user.getAPIKey(), "");
    EXPECT_TRUE(recorder.messages().empty());
}

TEST_F(QvUserContextModelTest, ADamagedFileIsReportedWithoutRevealingTheApiKeyAndChangesNothing)
{
    for (const auto* text : {"", R"({"apiKey": "secret)", R"({"apiKey": "secret", "commanderPort": "x"})",
                             R"({"apiKey": "secret", "fileFormatVersion": "2.0"})"})
    {
        SCOPED_TRACE(text);
        const test::ReportRecorder reports;
        test::writeFile(path, text);
        const QvUserContextModel damaged;
        EXPECT_EQ(damaged.getAPIKey(), "");
        EXPECT_FALSE(damaged.hasCommanderPort());

        test::writeFile(path, R"({"apiKey": "former"})");
        QvUserContextModel context;
        test::writeFile(path, text);
        context.promoteToMutable();
        EXPECT_FALSE(context.isReadonly());
        EXPECT_EQ(context.getAPIKey(), "former");

        ASSERT_EQ(reports.messages().size(), 2u);
        for (const auto& message : reports.messages())
            EXPECT_THAT(message.detail, testing::Not(testing::HasSubstr("secret")));
    }
}

TEST_F(QvUserContextModelTest, PromotingToMutableReloadsTheFileWhileOthersReadAndNotifiesOnce)
{
    test::writeFile(path, R"({"apiKey": "old", "onlineCheckURL": "kept"})");
    QvUserContextModel context;
    int notifications = 0;
    const Subscription subscription(context.onReadonlyChanged, [&] { ++notifications; });

    test::writeFile(path, R"({"apiKey": "new"})");
    test::runSideBySide(
        2, [&](int) { context.promoteToMutable(); },
        [&] { EXPECT_THAT(context.getAPIKey(), testing::AnyOf("old", "new")); });

    EXPECT_EQ(notifications, 1);
    EXPECT_EQ(context.getAPIKey(), "new");
    EXPECT_EQ(context.getOnlineCheckURL(), "kept");
}

} // namespace
} // namespace Sampler
