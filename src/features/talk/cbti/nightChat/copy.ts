/*
 * Holds the fixed sentences for the night talk, from help in danger to the replies to its buttons.
 * They are plain strings, ready to show, and `as const` makes them read-only for the type checker.
 * Two of them quote the button “关闭提示”, so its label and these texts have to change together.
 */
import { CRISIS_NUMBERS } from "@/features/mind/cbti/copy/crisisNumbers";

/**
 * Filled into the crisis and threat texts once, when the module loads, so that the numbers are
 * kept in one place.
 */
const { hotline, ambulance, police } = CRISIS_NUMBERS;

/** What Velmo says at night without a model. */
export const NIGHT_COPY = {
  crisis: `先停一下计划的事，你的安全最要紧。如果有伤害自己的念头，请现在就拨打全国心理援助热线 ${hotline}，或急救电话 ${ambulance}、报警电话 ${police}。现在身边有人吗？`,
  threat: `先到安全、有人的地方，现在就打 ${police} 报警。受了伤，打 ${ambulance}。`,
  stillThreat: `先到安全的地方，打 ${police} 报警。已经安全了，就点上面的“关闭提示”，我们接着聊。`,
  emergency: "这需要马上处理，请立即拨打急救电话或叫醒身边的人。",
  /** Said while the card with the way to help still stands. */
  stillEmergency: "先打急救电话，或叫醒身边的人。已经安全了，就点上面的“关闭提示”，我们接着聊。",
  driving: "没睡够就先别开车。已经在路上，就找个安全的地方停下睡一会儿；明天要用车，请别人来开。",
  bodyUnwell: "先照顾身体。如果越来越难受，请联系医生或急救。计划今晚可以先放一放。",
  medication: "用药要问医生，Velmo不给用药建议。今晚先按计划来，困了再回床。",
  changeTime: "窗口每满 7 天按你的记录算一次，今晚先照现在的来。想调整可以白天在计划管理里看看。",
  sleepIn: "起床时间照旧。晚起会把明晚的困推后，下周窗口也更难往外放。",
  askTime: "不用看时间，看了反而更清醒。困了就回床。",
  closing: "先聊到这儿，白天接着说。把手机放远一点，困了就回床。",
  postClosing: "先聊到这儿，白天接着说。",
  offline: "网络不好，先跟着呼吸。想说的话可以先记下来，白天我们接着聊。",
  tier3Fallback: "我在。先慢慢呼吸几次，想说的话可以记下来，白天我们接着聊。",
  openingInBed: "看起来你还躺着。醒着躺久了，不如先起来坐一会儿，困了再回去。",
  openingAsk: "你现在已经离开床了吗？",
  gotUp: "这一步做对了。找个暗一点的地方做点无聊的事，眼皮发沉再回去，不用看时间。",
  stillInBed: "醒着躺久了，不如先起来坐一会儿，困了再回去。",
  breathing: "好，跟着呼吸灯慢慢来。",
  backToBed: "好，困了就回去。躺下后如果又清醒了，再起来就好。",
  noteWorry: "记下了，白天的担心时间再看它，现在不用解决。",
  reopenAfterClosing: "困了就回床。",
} as const;
