export const CHAPTER7_BRAND = "入夜仪式";
export const CHAPTER7_FULL_NAME = "Velmo·入夜仪式";
export const CHAPTER7_TAGLINE = "通关得种 · 睡中养护 · 明早收获";
export const CHAPTER7_CTA = "进入今夜";
export const CHAPTER7_GARDEN_CTA = "花园";

/** Plots, and with them the most plants. */
export const GARDEN_PLOT_MAX = 7;
/** The most SE that a day's harvests bring. */
export const GARDEN_DAILY_HARVEST_CAP = 28;
export const GARDEN_DEW_PER_HARVEST_DAY = 3;
/** The most pests that one drives out of others' gardens in a day, and what each pays unless the server says otherwise. */
export const GARDEN_DEW_VISIT_DAILY_MAX = 5;
export const GARDEN_PEST_SMASH_SE = 3;
export const GARDEN_PEST_TAP_HINT = "点击驱赶";
export const GARDEN_PEST_SLASH_HITS = 3;
/** What a pest that was left standing adds to its plant's wither. */
export const GARDEN_PEST_NEXT_DAY_WITHER = 1;
export const GARDEN_VISIT_OCCUPIED_HINT = "朋友的花园已经被压力怪占据";
/** The wither at which a plant dies. */
export const WITHER_DEAD_AT = 3;

/** The night school's first quest. */
export const PILOT_QUEST_ID = "s1_ep1_vanished_drowsiness";
export const PILOT_QUEST_TITLE = "消失的困意";
export const PILOT_SCENE = "思绪走廊";
export const PILOT_SEED_ID = "drowsiness_seed";

/** The games between two scenes of a quest. */
export const MINIGAME_CATALOG = [
  { id: "sort_thoughts", name: "思绪分类", mood: "清空", duration: "约 1 分钟" },
  { id: "breath_circle", name: "呼吸圆环", mood: "放缓", duration: "约 2 分钟" },
  { id: "noise_mix", name: "夜声调和", mood: "安静", duration: "约 1 分钟" },
  { id: "lights_patrol", name: "熄灯巡逻", mood: "安心", duration: "约 1 分钟" },
  { id: "classmate_lamp", name: "同学的灯", mood: "陪伴", duration: "约 1 分钟" },
  { id: "pressure_smash", name: "压力粉碎室", mood: "释放", duration: "约 2 分钟" },
  { id: "merge_fragments", name: "碎片合拢", mood: "专注", duration: "约 2 分钟" },
] as const;
