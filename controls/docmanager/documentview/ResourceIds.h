// Ids of the document view's resources.
#pragma once

// Tips of a header's button.
#define IDS_DVC_DROPTIP  33700
#define IDS_DVC_CLOSETIP 33701
