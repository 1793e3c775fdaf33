import { pickOne } from "@/core/random";
import type { PeekCorner } from "@/features/mind/velmo/persona/petConfig";

export const shortPeekLines = [
  "…还在吗？",
  "就一眼。",
  "唔…",
  "别吵我…",
  "嘿。",
  "刚醒…",
  "探头…",
  "我看看就回去。",
  "哈啊…",
  "你忙你的…",
] as const;

export const peekLines = {
  firstVisit: [
    "你好呀，我是Velmo，刚才偷偷看了你一眼",
    "初次见面…不对，我早就偷偷看你好久了",
    "终于正式见面了，我之前一直在角落偷看",
  ],
  afterLongAbsence: [
    "你终于来了…我以为你忘了我",
    "好久不见，我刚才一直在等你",
    "你走了好久，我醒了又睡，睡了又醒",
    "我以为你不来了，刚才还在叹气",
    "终于…我等到你了",
  ],
  afterGoodSleep: [
    "你昨晚睡得真好，我偷偷开心了一晚上",
    "看到你好眠，我就放心了",
    "你睡得很香，我都没舍得叫醒你",
    "昨晚的月光很好，你也是",
  ],
  afterBadSleep: [
    "你昨晚好像睡得很辛苦…我担心了",
    "看到数据时，我偷偷皱了眉头",
    "昨晚我醒了好几次，每次都在看你",
    "别难过，今晚我陪你",
  ],
  morning: [
    "早安…我刚醒，看到你也在",
    "早上好呀，昨晚睡得好吗？",
    "太阳出来了，我也该醒醒了",
    "早…我还在打哈欠呢",
    "新的一天，我偷偷看了一眼",
  ],
  afternoon: [
    "下午了…我醒了一下，看看你在干嘛",
    "三点钟了，我猜你在打哈欠？",
    "我偷偷探了个头，发现你在看手机",
    "下午总是困困的…我也刚醒",
    "我醒了一会儿，又不敢打扰你",
  ],
  evening: [
    "天快黑了…我醒了，在等你",
    "晚上好，今天过得怎么样？",
    "我睡了一整天，现在精神了",
    "夜幕降临时，我就醒了",
    "你终于来了，我刚才醒了很久",
  ],
  lateNight: [
    "这么晚了还没睡…我醒了",
    "凌晨了，我醒了一下，发现你也醒着",
    "深夜时分，我偷偷看了你一眼",
    "月亮还在，我也还在",
    "夜深了…我醒了，在陪你",
  ],
} as const;

export const tapLines = {
  sleeping: ["嘘…我在睡觉呢", "Zzz…别吵我", "让我再睡五分钟…", "困困的…别闹"],
  peeking: ["被你发现了…", "我就看看，马上回去", "呀，被抓住了", "我只是路过！"],
  awake: ["你摸我头了！", "要抱抱吗？", "我在这里哦", "想我了吗？"],
  drowsy: [
    "嗯…谁摇我…",
    "好困…但你说…",
    "（打哈欠）五分钟…就五分钟…",
    "眼睛睁不开…你讲…",
    "zzZ…啊，我在听…",
    "别走…我再撑一会儿…",
  ],
} as const;

export const dragLines = [
  "我要飞走了——",
  "你要带我去哪？",
  "头晕了头晕了…",
  "我能自己走的！",
  "这是去哪里的路？",
] as const;

export const edgeLines: Readonly<Record<PeekCorner, readonly string[]>> = {
  top: ["我挂在上面看看", "居高临下的感觉不错", "从上面看你，你变小了"],
  bottom: ["我在下面守着你", "地板凉凉的…", "我会乖乖待在这的"],
  left: ["左边是我的位置", "这里视野不错", "我靠着边边休息"],
  right: ["右边也有风景", "我在这里等你", "右边比较安静"],
};

export interface PeekLineContext {
  /** The phone's hour. */
  hour: number;
  lastVisitMinutesAgo: number;
  /** 0 when unknown. */
  lastSleepScore: number;
  totalVisits: number;
}

export function getShortPeekLine(nickname?: string): string {
  const line = pickOne(shortPeekLines);
  if (!nickname || Math.random() >= 0.3) return line;
  return pickOne([`${nickname}…还在吗？`, `嘿，${nickname}。`, `${nickname}，就一眼。`]);
}

function poolFor({ hour, lastVisitMinutesAgo, lastSleepScore, totalVisits }: PeekLineContext): keyof typeof peekLines {
  if (totalVisits <= 1) return "firstVisit";
  if (lastVisitMinutesAgo > 180) return "afterLongAbsence";
  if (lastSleepScore >= 85) return "afterGoodSleep";
  if (lastSleepScore > 0 && lastSleepScore <= 60) return "afterBadSleep";
  if (hour >= 5 && hour < 12) return "morning";
  if (hour >= 12 && hour < 18) return "afternoon";
  return hour >= 18 && hour < 23 ? "evening" : "lateNight";
}

/** Lines that name their hour. */
const HOURS: Readonly<Record<string, number>> = { "三点钟了，我猜你在打哈欠？": 15 };

export function getPeekLine(context: PeekLineContext): string {
  const lines: readonly string[] = peekLines[poolFor(context)];
  return pickOne(lines.filter((line) => (HOURS[line] ?? context.hour) === context.hour));
}
export const getTapLine = (kind: string): string =>
  pickOne<string>(tapLines[kind in tapLines ? (kind as keyof typeof tapLines) : "awake"]);
export const getDragLine = (): string => pickOne(dragLines);
export const getEdgeLine = (edge: PeekCorner): string => pickOne(edgeLines[edge]);
