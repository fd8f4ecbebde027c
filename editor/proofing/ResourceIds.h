// Ids of the dialogs and texts of proofreading and training, for the code and for the resource scripts.
#pragma once

// Training a character.
#define IDD_TRAINING                  9821
#define IDC_TRAINING_STRIP            9822
#define IDC_TRAINING_ZOOM             9823
#define IDC_TRAINING_HINT             9824
#define IDC_TRAINING_SUGGESTION_LABEL 9825
#define IDC_TRAINING_SUGGESTION       9826
#define IDC_TRAINING_LEARN_LABEL      9827
#define IDC_TRAINING_LEARN            9828
#define IDC_TRAINING_CHARMAP          9829

// Checking the words that training has changed.
#define IDD_CHECKTRAINING       9835
#define IDC_CHECK_LIST_LABEL    9836
#define IDC_CHECK_LIST          9837
#define IDC_CHECK_PICTURE_LABEL 9838
#define IDC_CHECK_PICTURE       9839
#define IDC_CHECK_WORD_LABEL    9840
#define IDC_CHECK_WORD          9841
#define IDC_CHECK_CONTEXT_LABEL 9842
#define IDC_CHECK_CONTEXT       9843
#define IDC_CHECK_TRAIN_AGAIN   9844

// Applying training to other pages.
#define IDD_APPLYTRAINING   9850
#define IDC_APPLY_ICON      9851
#define IDC_APPLY_NONE      9852
#define IDC_APPLY_FOLLOWING 9853
#define IDC_APPLY_ALL       9854

// Editing the training data.
#define IDD_TRAININGEDIT      9855
#define IDC_TRAININGEDIT_OK   9856
#define IDC_TRAININGEDIT_GRID 9857

// Proofreading.
#define IDD_PROOF                9865
#define IDC_PROOF_KIND           9866
#define IDC_PROOF_CONTEXT        9868
#define IDC_PROOF_PREVIEW        9870
#define IDC_PROOF_PROGRESS       9871
#define IDC_PROOF_SUGGESTIONS    9872
#define IDC_PROOF_LIST_LABEL     9873
#define IDC_PROOF_USERDICT       9874
#define IDC_PROOF_USERDICT_LABEL 9875
#define IDC_PROOF_IGNORE         9876
#define IDC_PROOF_IGNOREALL      9877
#define IDC_PROOF_CHANGE         9878
#define IDC_PROOF_CHANGEALL      9879
#define IDC_PROOF_MORE           9880
#define IDC_PROOF_LESS           9881
#define IDC_PROOF_ADD            9882
#define IDC_PROOF_PAGEDONE       9884
#define IDC_PROOF_DOCUMENTDONE   9885
#define IDC_PROOF_RULE           9886
#define IDC_PROOF_IMAGE_PLACE    9900
#define IDC_PROOF_CHARMAP_PLACE  9901
#define IDC_PROOF_FRAGMENT       9902
#define IDC_PROOF_FRAGMENT2      9903

#define IDS_PROOF_TITLE         9887
#define IDS_PROOF_PAGE          9888
#define IDS_PROOF_SUSPECTWORD   9889
#define IDS_PROOF_NONDICTIONARY 9890
#define IDS_PROOF_REJECTED      9891
#define IDS_PROOF_SUSPECTCHAR   9892
#define IDS_PROOF_RESUME        9893
#define IDS_PROOF_IGNORE        9894
#define IDS_PROOF_PROGRESS      9895
#define IDS_PROOF_NO_DICTIONARY 9898
#define IDS_PROOF_EMBEDDED      9899
#define IDS_PROOF_CANNOT_ADD    9924

// Files that can't be read.
#define IDS_UNREADABLE_TRAINING       9905
#define IDS_UNREADABLE_USERDICTIONARY 9906
#define IDS_UNREADABLE_PROFDICTIONARY 9907
#define IDS_UNREADABLE_LANGDICTIONARY 9908

// Spoken commands. The last one, followed by a number, must not occur inside any of the others.
#define IDS_VOICE_IGNORE       9910
#define IDS_VOICE_IGNOREALL    9911
#define IDS_VOICE_RESUME       9912
#define IDS_VOICE_ADD          9913
#define IDS_VOICE_CHANGE       9914
#define IDS_VOICE_CHANGEALL    9915
#define IDS_VOICE_IDLE         9916
#define IDS_VOICE_CLOSE        9917
#define IDS_VOICE_PAGEDONE     9918
#define IDS_VOICE_DOCUMENTDONE 9919
#define IDS_VOICE_MORE         9920
#define IDS_VOICE_LESS         9921
#define IDS_VOICE_SUGGESTION   9922

#define IDS_TRAINING_FAILED 9925
#define IDS_TRAINING_EDITED 9926

// The training test tool.
#define IDD_MENDQUILL             25661
#define IDC_MQ_WORD               25662
#define IDC_MQ_CORRECTED          25663
#define IDC_MQ_RECORDS            25664
#define IDC_MQ_RECORD_COUNT       25665
#define IDC_MQ_PROGRESS           25666
#define IDC_MQ_WORD_MODE          25667
#define IDC_MQ_PAGE_MODE          25668
#define IDC_MQ_IGNOREALL          25669
#define IDC_MQ_CHANGEALL          25670
#define IDC_MQ_WORD_GROUP         25671
#define IDC_MQ_WORD_LABEL         25672
#define IDC_MQ_CORRECTED_LABEL    25673
#define IDC_MQ_TEST_MODE          25674
#define IDC_MQ_ETALON_LABEL       25675
#define IDC_MQ_ETALON             25676
#define IDC_MQ_BROWSE_ETALON      25677
#define IDC_MQ_LOG                25678
#define IDC_MQ_SAVE_LOG           25680
#define IDC_MQ_TRAINING_NAME      25682
#define IDC_MQ_OPEN_TRAINING      25683
#define IDC_MQ_SAVE_TRAINING      25684
#define IDC_MQ_TEST_COMMAND       25685
#define IDC_MQ_CLEAR_TRAINING     25686
#define IDC_MQ_RECORDS_GROUP      25687
#define IDC_MQ_RECORD_COUNT_LABEL 25688
#define IDC_MQ_TEST_GROUP         25689
#define IDC_MQ_LIMIT              25690
#define IDC_MQ_LIMIT_LABEL        25691
#define IDC_MQ_LIMIT_STEPS        25692
#define IDC_MQ_LISTS_LABEL        25693
#define IDC_MQ_SKILLGRAFT         25695
#define IDC_MQ_STEPS              25696
#define IDC_MQ_STEPS_LABEL        25697
