/*
 * Holds the fixed pool of 30 night events, each tied to the one seed that it brings. Two events
 * are written out as objects, since they have a way of playing of their own; the other 28 are rows
 * of a table that one function turns into events. The pool joins both, and the lookup, the listing
 * and the seed catalogue all read from it.
 */
import type { NightEvent, NightEventTag } from "./types";

/**
 * What an event needs before it is in the pool. Tags, gate range, weight and way of playing are
 * added there, so code that imports one of the two constants can't read them from it.
 */
type Named = Pick<NightEvent, "id" | "name" | "verb" | "seedId" | "seedName" | "seedStageReady" | "blurb">;

/**
 * The name also stands in when completeNightActAndGainSeed gets no eventName. The id becomes part
 * of an act's key, as in "2026-03-01:E01"; with another id, an act already paid tonight would no
 * longer be found and would pay again.
 */
export const NIGHT_EVENT_E01: Named = {
  id: "E01",
  name: "封存瓶",
  verb: "封",
  seedId: "seal_bottle",
  seedName: "缄口种",
  seedStageReady: "启缄花",
  blurb: "把今晚说不出口的，先封住。",
};

/**
 * The bag counts seeds under seedId. If it were renamed, seeds stored under the old id would get
 * only the fallback of resolveSeedMeta, with the bare id as their name.
 */
export const NIGHT_EVENT_E02: Named = {
  id: "E02",
  name: "回信台",
  verb: "寄",
  seedId: "night_post_seed",
  seedName: "夜邮种",
  seedStageReady: "回信苞",
  blurb: "把没发出的那句，先写成一张夜邮。",
};

/**
 * One event as a tuple, read by position. The first seven places are all strings, so two of them
 * swapped would still compile.
 */
type Row = [
  ...[id: string, name: string, verb: string, seedId: string, seedName: string, seedStageReady: string, blurb: string],
  ...[tags: readonly NightEventTag[], low: number, high: number],
];

// biome-ignore format: one event a line
const RITUALS: Row[] = [
  ["E03", "三勺配方", "调", "three_spoon_seed", "三勺种", "配方花", "给今晚调一剂很淡的安神方。", ["soothe", "body"], 0.35, 0.95],
  ["E04", "末灯", "熄", "last_lamp_seed", "末灯种", "安灯花", "留下最后一盏，再轻轻拧暗。", ["soothe", "empty"], 0.4, 1],
  ["E05", "卡榫钟", "停", "tenon_seed", "卡榫种", "守夜花", "把催促的齿轮卡在今晚之外。", ["thought", "anger"], 0.1, 0.6],
  ["E06", "稳石苔", "叠", "stable_stone_seed", "稳石种", "苔冠花", "把晃的心，先压上一小块石头。", ["body", "soothe"], 0.25, 0.8],
  ["E07", "未读抽屉", "收", "unread_drawer_seed", "未读种", "抽屉花", "亮着的消息，允许明早再看。", ["social", "seal"], 0.2, 0.7],
  ["E08", "肩背解扣", "松", "shoulder_seed", "解扣种", "松肩花", "先松开肩上那颗最紧的扣。", ["body"], 0.3, 0.9],
  ["E09", "复读静音", "静", "loop_mute_seed", "静音种", "静音波", "给循环播放的那句话，按下静音。", ["thought", "seal"], 0.15, 0.65],
  ["E10", "自我休庭", "休", "self_recess_seed", "休庭种", "休庭花", "审判先休庭，证人是枕头。", ["thought", "soothe"], 0.2, 0.75],
  ["E11", "怒火冷却皿", "冷", "anger_cool_seed", "冷却种", "冷焰花", "火不用灭尽，先放进冷却皿。", ["anger", "soothe"], 0.1, 0.55],
  ["E12", "空碗温水", "温", "empty_bowl_seed", "温碗种", "温水花", "空的时候，先捧一碗温的。", ["empty", "soothe"], 0.35, 0.95],
  ["E13", "会议沙漏", "倒", "meet_hourglass_seed", "沙漏种", "沙漏花", "明天的会，先倒进沙漏里过夜。", ["thought", "seal"], 0.2, 0.7],
  ["E14", "呼吸折纸", "折", "breath_fold_seed", "折纸种", "折息花", "把呼吸折成更小的一格。", ["body", "soothe"], 0.4, 1],
  ["E15", "窗缝星", "望", "window_star_seed", "窗星种", "窗缝花", "只看一颗星，就算看过夜空。", ["empty", "soothe"], 0.45, 1],
  ["E16", "迟到赦免", "赦", "late_pardon_seed", "赦免种", "赦免花", "今晚睡晚也不记过。", ["thought", "soothe"], 0.25, 0.8],
  ["E17", "名单折角", "折", "list_corner_seed", "折角种", "折角花", "待办只留一个折角，其余合上。", ["thought", "seal"], 0.2, 0.7],
  ["E18", "耳塞海", "隔", "earplug_sea_seed", "隔海种", "隔海花", "把噪音隔在海岸线外。", ["body", "soothe"], 0.35, 0.9],
  ["E19", "拥抱替身", "抱", "standin_hug_seed", "替抱种", "替抱花", "没有人时，允许被子当一下人。", ["social", "empty"], 0.3, 0.85],
  ["E20", "悔棋盒", "收", "regret_box_seed", "悔棋种", "悔棋花", "今天的悔，先放进盒子，不复盘。", ["thought", "seal"], 0.15, 0.65],
  ["E21", "体温回升", "暖", "warm_pulse_seed", "回温种", "回温花", "手脚冷时，先还一点体温给自己。", ["body"], 0.3, 0.9],
  ["E22", "催促降速带", "缓", "rush_slow_seed", "降速种", "降速花", "躺着也像赶路时，先降一档。", ["anger", "thought"], 0.1, 0.55],
  ["E23", "梦前标签", "贴", "dream_tag_seed", "标签种", "标签花", "给今晚贴一张「可以乱梦」的标签。", ["soothe", "empty"], 0.4, 1],
  ["E24", "半句停顿", "顿", "half_sentence_seed", "停顿种", "停顿花", "话说到一半也可以停，留给枕头。", ["social", "seal"], 0.25, 0.75],
  ["E25", "月光量杯", "量", "moon_cup_seed", "量杯种", "量杯花", "今晚只需要一量杯的月光。", ["soothe", "empty"], 0.45, 1],
  ["E26", "压力归档", "档", "stress_archive_seed", "归档种", "归档花", "压力文件标记为「明日处理」。", ["anger", "seal"], 0.15, 0.6],
  ["E27", "同伴灯讯", "亮", "peer_lamp_seed", "灯讯种", "灯讯花", "远处有人点灯，你也算被照到。", ["social", "soothe"], 0.35, 0.9],
  ["E28", "思绪归笼", "归", "thought_cage_seed", "归笼种", "归笼花", "乱跑的念头，请回笼歇夜。", ["thought"], 0.2, 0.7],
  ["E29", "床沿停泊", "泊", "bedside_dock_seed", "停泊种", "停泊花", "人先靠岸，船可以明天再整。", ["body", "soothe"], 0.4, 1],
  ["E30", "夜色收据", "签", "night_receipt_seed", "收据种", "收据花", "签收今晚：情绪已清点，允许入睡。", ["seal", "soothe"], 0.3, 0.95],
];

/**
 * The rest element takes the two numbers left after the tags: E03 ends in 0.35, 0.95 and gets the
 * gateRange [0.35, 0.95]. Every row gets the same weight and way of playing.
 */
const ritual = ([id, name, verb, seedId, seedName, seedStageReady, blurb, tags, ...gateRange]: Row): NightEvent => ({
  ...{ id, name, verb, seedId, seedName, seedStageReady, blurb, tags, gateRange },
  baseWeight: 1,
  playable: "ritual",
});

/**
 * The order carries over into the seed catalogue and its list of ids, so a new event belongs at
 * the end.
 */
export const NIGHT_EVENT_POOL: readonly NightEvent[] = [
  { ...NIGHT_EVENT_E01, tags: ["seal", "thought"], gateRange: [0.15, 0.85], baseWeight: 1.35, playable: "seal_bottle" },
  { ...NIGHT_EVENT_E02, tags: ["social", "seal"], gateRange: [0.2, 0.75], baseWeight: 1.25, playable: "night_post" },
  ...RITUALS.map(ritual),
];

/**
 * Compares ids exactly, and answers undefined for one that isn't in the pool.
 */
export const getNightEventById = (id: string): NightEvent | undefined =>
  NIGHT_EVENT_POOL.find((event) => event.id === id);

/**
 * A new array for each call, so a caller may sort or cut it without touching the pool. The events
 * inside are still the shared ones.
 */
export const listNightEventPool = (): NightEvent[] => [...NIGHT_EVENT_POOL];
