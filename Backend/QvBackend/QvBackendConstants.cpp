/*
 * Gives the declared version pointer its text from a macro.
 */
#include "QvBackend/QvBackendConstants.h"

const char* const Sampler::QvBackendConstants::Version::ProductVersion = VESK_VERSION;
