/** Offered to somebody who has slept badly for long and is not in the plan. */
export const CBTI_ENTRY_CHIP = "了解 6 周睡眠节律计划";
export const CBTI_ENTRY_INTRO =
  "听起来这不是一两晚的事了。Velmo这里有一套「6 周睡眠节律计划」：不靠吃药，每天早上花半分钟记一下昨晚，每周按你自己的记录调整上床和起床时间。能不能参加，会先问你几个问题再决定。想了解的话，点下面「了解 6 周睡眠节律计划」。";

const LONG = "好久|很久|长期|一直|老是|总是|经常|天天|每天|每晚|几个月|半年|一年|好几年|几周|好几周|这阵子|最近几个月";
const SLEEPLESS = "睡不着|失眠|入睡难|入睡困难|睡不好|半夜醒|夜里醒|早醒|醒了睡不回去";
const CHRONIC = new RegExp(`(?:${LONG}).{0,8}(?:${SLEEPLESS})|(?:${SLEEPLESS}).{0,8}(?:${LONG})`);

/** "Can't sleep, my head keeps doing sums": that lasts for this evening. */
const KEEPS_DOING = /一直在(?!失眠|醒)/g;

export const mentionsChronicInsomnia = (message: string): boolean =>
  CHRONIC.test(message.replace(/\s/g, "").replace(KEEPS_DOING, ""));
