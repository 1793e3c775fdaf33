import { plainText } from "@/core/plainText";
import { findKnown } from "@/features/mind/velmo/known/findKnown";
import type { RequestLabel } from "./learnt/requestLabels";

/** "十二点睡六点半起，算少吗", "我买了个戒指，深睡52分钟正常吗": wants an answer, and no page. */
const NOT_MEANT: readonly RequestLabel[] = ["enter_sleep", "device_connect"];
/** "昨晚血氧最低多少", "手环搜不到怎么办": his own night is to be noted, or his device connected. */
const OF_HIS_OWN = /昨[晚天夜]?(?!.*算)|前[天晚]|最近|现在|这[几两]天|上周|连|配对|搜|找|帮我|看看|[录登]/;

/** Whether these words only ask what she knows, and none of these wishes is meant. */
export const isOnlyAsked = (labels: readonly RequestLabel[], text: string): boolean =>
  labels.some((label) => NOT_MEANT.includes(label)) && !OF_HIS_OWN.test(plainText(text)) && findKnown([text]) !== null;
