/*
 * Turns a request into the intent of a tool by patterns alone. Most matchers are ordered lists of
 * rules given to `firstOf`: the first rule that holds decides and also builds the intent, with
 * days or a metric read from the same words. Narrow rules therefore have to stand before wide
 * ones. Persona, memory and dream questions need no details and give just true or false.
 */
import type { AgentIntent, MeasureMetric } from "./agentIntent";
import { parseReportDays, parseSleepDays } from "./numbers";
import { both, said } from "./phrases";

type Rule = [holds: (text: string) => boolean, intent: (text: string) => AgentIntent];

/** The first rule that a request fulfils; letter case never matters. */
function firstOf(rules: Rule[]) {
  // Both the test and the intent see lower-cased words, so "SpO2" reaches `metricOf` as "spo2".
  // Null means that no rule held.
  return (text: string): AgentIntent | null => {
    const words = text.toLowerCase();
    return rules.find(([holds]) => holds(words))?.[1](words) ?? null;
  };
}

/**
 * Blood oxygen wins when both are named, and with neither the whole health check is meant.
 */
const metricOf = (text: string): MeasureMetric =>
  /血氧|spo2/.test(text) ? "spo2" : /心率|心跳/.test(text) ? "heart" : "health";

const measure = (metric: MeasureMetric) => () => ({ id: "device.measure", metric });
const only = (id: string) => () => ({ id });

/**
 * Linking with measuring stands first: "连上戒指测一下心率" also fits the heart rate rule, which would lose
 * the linking. Likewise "连上了吗" comes before the linking rule, or "戒指连上了吗" would start to link
 * instead of telling the status.
 */
export const matchDeviceIntent = firstOf([
  [
    said("连接 … 设备|戒指 … 测|量 … 血氧|心率", "连 … 戒指 … 测", "连接 … 并 … 测"),
    (text) => ({ id: "device.connect", thenMeasure: true, metric: metricOf(text) }),
  ],
  [said("健康快照", "快照 … 测", "测 … 快照"), measure("health")],
  [said("测 … 血氧", "血氧 … 测", "\\bspo2\\b"), measure("spo2")],
  [said("测 … 心率", "心率 … 测", "测 … 心跳"), measure("heart")],
  [
    both(said("测量|测一下|帮我测|测个|开始测"), said("血氧|心率|健康|快照|体征|戒指|手环")),
    (text) => ({ id: "device.measure", metric: metricOf(text) }),
  ],
  [said("血氧 … 多少|怎么样|如何|怎样", "现在 … 血氧"), measure("spo2")],
  [said("心率 … 多少|怎么样|如何|怎样", "心跳 … 多少|怎么样", "现在 … 心率"), measure("heart")],
  [said("连上了吗"), only("device.status")],
  [both(said("连接|连上|连一下|连[戒手设]|配对|绑定"), said("设备|戒指|手环")), only("device.connect")],
  [said("设备 … 状态", "连上 … 吗", "戒指 … 连"), only("device.status")],
]);

const HABITS = "咖啡|茶|运动|加班|手机|焦虑";
const summary = (text: string) => ({ id: "sleep.summary", days: parseSleepDays(text) });

/**
 * Last night has to come before the summary: "昨晚的睡眠情况" holds "睡眠情况" too and would be answered with
 * several nights.
 */
export const matchSleepIntent = firstOf([
  [
    both(
      both(said("^(?:查|看|分析|比较|对照|用|拿|结合)"), said("我的|我最近|个人|本机|日记")),
      both(said(HABITS), said("关联|影响|关系|对比|比较|有没有区别")),
    ),
    only("sleep.correlation"),
  ],
  [
    both(
      said("昨晚|昨夜|昨天晚上|昨天夜里|last\\s*night", "昨天 … 睡"),
      said("怎么样|咋样|怎样|如何|睡得|睡了|评分|情况|复盘|记录|数据|时长|深睡|睡眠|醒了几|几点睡|多少分|几分"),
    ),
    only("sleep.last_night"),
  ],
  [both(said("最近|过去|近|这|一周|7\\s*天|趋势|汇总|平均|睡眠情况|睡眠数据"), said("睡")), summary],
  [
    said(
      "^(?:最近|过去|近)\\s*(?:\\d+|[一二两三四五六七八九十]+)\\s*[晚天周](?:怎么样|怎样|如何)$",
      "^(?:(?:查[看询]?|查一下|看看?|看一下)\\s*)?我的睡眠(?:记录|评分|时长|数据|情况)?(?:怎么样|怎样|如何|多少|几分)?$",
      "^我睡[得眠](?:怎么样|怎样|如何|好吗)",
    ),
    summary,
  ],
  [both(said(`${HABITS}|影响|规律|深睡`), said("是不是|有没有|影响|关系")), only("sleep.correlation")],
]);

const report = (text: string) => ({ id: "sleep.report", days: parseReportDays(text) });

/**
 * Check-in rules go first, as "打卡的睡眠故事" would otherwise be taken for a sleep report.
 */
export const matchReportIntent = firstOf([
  [
    said("连载进度", "第几章", "归档 … 晚", "睡眠故事|合订本 … 进度", "写了 … 章", "几/7"),
    only("sleep.diary_progress"),
  ],
  [both(said("打卡|30秒|三十秒"), said("报告|连载|睡眠故事")), only("sleep.diary_progress")],
  // The morning check-in is a page of that diary.
  [said("^(?:30秒|三十秒|晨间)?打卡$"), only("sleep.diary_progress")],
  [said("睡眠报告|我的报告|周报|睡眠故事", "看|解读|分析 … 报告", "报告 … 解读"), report],
  [said("详细 … 睡眠", "睡眠 … 详细", "全面 … 分析 … 睡"), report],
]);

const SEARCH = /[搜找查](?:一下|搜)?(.+)/;
const GOODS = /眼罩|茶|白噪音|会员|监测|好物|商品/;

/**
 * "去商城看看好物" asks for goods and not for the front page, so the first rule leaves it to the second.
 */
const matchShopVisit = firstOf([
  [both(said("打开商城|去商城|进入商城"), (text) => !/好物|推荐/.test(text)), only("shop.open")],
  [
    said("好物", "推荐 … 买", "有什么 … 助眠|睡眠", "推荐|有什么|有哪些 … 眼罩|耳塞|助眠商品", "逛 … 商城"),
    only("shop.recommend"),
  ],
]);

export function matchShopIntent(text: string): AgentIntent | null {
  // What follows the search word: "帮我找一下助眠眼罩" drops "找一下" and leaves "助眠眼罩". It counts as a search
  // only if it names goods; otherwise the whole text is tried as a visit.
  const query = SEARCH.exec(text.toLowerCase())?.[1]?.trim() ?? "";
  return GOODS.test(query) ? { id: "shop.search", query } : matchShopVisit(text);
}

/**
 * The evening plan goes before the sounds, so "今晚安排听雨" gives a plan.
 */
export const matchTaskIntent = firstOf([
  [said("今晚 … 安排|做什么|任务|计划", "帮我安排", "今夜推荐", "安排|规划 … 今晚|今夜|睡前"), only("task.tonight")],
  [
    said(
      "白噪音|助眠音|粉噪|棕噪|白噪|底噪|配方|深层雨夜|静音掩蔽|温暖炉边|海岛潮声|雨声",
      "听 … 雨|海浪|海边|溪|流水|瀑布|风|篝火|壁炉|蟋蟀|虫鸣|森林|自然",
      "放 … 雨|海浪|溪|流水|篝火|壁炉|音律|音乐|噪|声音",
      "来点 … 雨|浪|火|音|噪",
      "换[成个] … 雨|浪|海|溪|水|瀑布|火|炉|蟋蟀|虫鸣|森林|自然|音|噪",
      "只留 … 噪音",
      "调[大小]音量|(?:声音|音量)[小大]一?点|[小大]点声|[小大]声一?点",
      "(?:关[掉闭]?|停)(?:一下)?(?:声音|音乐)|把声音关|停止播放|别放了",
      "睡[了啦]|我要睡觉了|去睡觉了|上床睡觉|睡觉去啦",
    ),
    only("sound.play"),
  ],
  [said("呼吸练习", "478", "帮我 … 呼吸", "开始 … 冥想"), only("task.meditation")],
]);

const matchNightSchoolTopic = firstOf([
  [said("今晚 … 怎么睡", "睡眠秘方|夜间实验室|velmo实验室|我的秘方"), only("sleep.night_lab.advice")],
  [said("夜校", "今晚 … 课", "今晚讲|开课了"), only("sleep.night_school")],
]);

export function matchNightSchoolIntent(text: string): AgentIntent | null {
  // Only the bare command opens the page. One more word, as in "打开夜校吧", leaves it to the topics.
  const opens = /^(?:打开|进|进入)夜校$/.test(text.trim());
  return opens ? { id: "sleep.night_school.open" } : matchNightSchoolTopic(text);
}

const asksForPersona = said(
  "睡眠类型|睡眠画像|睡眠人格|睡眠分型|哪种睡眠|我是什么型",
  "什么 … 睡眠 … 型",
  "我是 … 哪 … 型",
  "问卷 … 结果",
);
/**
 * Doesn't pass through `firstOf`, so it lowers the case itself.
 */
export const matchPersonaIntent = (text: string): boolean => asksForPersona(text.toLowerCase());

const asksForMemories = said("你记得|你还记得|记得(?:我|哪些事)?什么|Velmo记得|我的记忆|记忆列表", "列出 … 记忆");
/**
 * A word of forgetting outweighs the question, even when it is only quoted, as in "你还记得我说过别记这个吗".
 */
export const matchMemoryIntent = (text: string): boolean =>
  asksForMemories(text.trim()) && !/别记|不要记|忘记|删掉/.test(text);

export const matchDreamIntent = said("记梦|记录梦|记个梦|我梦到|我梦见|做了一个梦", "^[记存] … 梦");
