// The annotation preferences of the running program.
#include "host/annotation/preferences.h"

AnnotationPreferences& ANN_GBL_preferences() {
    static AnnotationPreferences preferences;
    return preferences;
}
