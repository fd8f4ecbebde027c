// Ids of the order dialog, for its resources and its test.
#pragma once

#define IDD_ORDER  100
#define IDC_NAME   1000
#define IDC_COLOUR 1001
