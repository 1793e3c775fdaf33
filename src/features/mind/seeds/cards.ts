import type { ResidueCard } from "./types";

/** What the day leaves behind. */
export const RESIDUE_CARDS: readonly ResidueCard[] = [
  { id: "msg", title: "未回的消息", body: "亮着，但不想再点开。" },
  { id: "meet", title: "明天的会", body: "还没准备好，脑子已经在排位。" },
  { id: "loop", title: "复读的一句话", body: "同一句在脑内循环播放。" },
  { id: "body", title: "身体的紧", body: "肩背发硬，却不想动。" },
  { id: "judge", title: "自我审判", body: "「又睡晚了」像值班的哨。" },
  { id: "rush", title: "催促感", body: "明明躺着，仍像在赶路。" },
  { id: "other", title: "其它", body: "点开后自己写一句，再封进瓶里。" },
];

/** Sentences that were never sent. */
export const NIGHT_POST_CARDS: readonly ResidueCard[] = [
  { id: "sorry", title: "想说对不起", body: "那句歉意还停在输入框。" },
  { id: "tired", title: "想说今晚好累", body: "说出来像示弱，所以没发。" },
  { id: "ask", title: "想问一句还好吗", body: "关心到一半，又删掉了。" },
  { id: "thanks", title: "想说谢谢你", body: "白天太赶，夜里才想起来。" },
  { id: "noreply", title: "想说不用回", body: "把对方从义务里放走。" },
  { id: "wait", title: "想说我再等等", body: "话写好了，发送键还亮着。" },
  { id: "other", title: "其它", body: "点开后自己写一句，再折成夜邮。" },
];

/** The card that stands for a line of one's own. */
export const OWN_LINE_CARD = "other";
/** The most characters of that line. */
export const RESIDUE_CUSTOM_MAX_LEN = 16;
