// Tests that a renderer can be initialized with the saved state of another engine.

#include "QvBackend/Processing/Rendering/testing/BareRenderer.h"
#include "support/Measure.h"

#include <gtest/gtest.h>

namespace Sampler
{

TEST(EngineProject, ARendererPlaysThePatchesOfItsInitialProject)
{
    test::BareRenderer original, restored;
    ExtendedEngine& engine = original.getEngine();
    engine.sfzPlayerGeneratorSetPatchDestinationBus(Engine::sfzPlayerName, 0,
                                                    engine.getBusByIndex(1).getEngineBusName());
    engine.stop();
    restored.initialization(44100, engine.serialize(1));
    restored.setNonRealtime(true);
    restored.prepare(0);

    EXPECT_EQ(test::peak(restored.block(512, {test::toneOnAt(0)})), 0);
    EXPECT_GT(restored.hostBuffer.getMagnitude(2, 0, 512), 0.1f);
}

} // namespace Sampler
