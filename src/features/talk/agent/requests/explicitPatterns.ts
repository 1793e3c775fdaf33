/** What the strict test needs of an entry of the creative-tool catalogue. */
interface CreativeToolWords {
  id: string;
  name: string;
  triggers: readonly string[];
}

const NUMBER = "(?:\\d+|[一二两三四五六七八九十几]+)";
const NIGHT = "昨晚|昨夜|昨天(?:晚上|夜里)?";
const PERIOD = `(?:${NIGHT}|(?:最近|过去|这|近)\\s*${NUMBER}?\\s*(?:[晚天周]|个月)|最近)`;
const SLEEP = "睡眠(?:记录|评分|数据|趋势|情况|时长)?";
const HOW = "(?:怎么样|咋样|怎样|如何|多少分?|多久|几分|几个小时|好吗|好不好)\\s*[吗呢]?";
const LOOK = "(?:看看|看一下|看|查看|查询|查一下|查)";
const SOUND =
  "(?:雨[声夜]?|噪音?|音[律乐]?|海浪声?|海边|海岛潮声|溪[水流]?声?|流水声?|瀑布声?|篝火声?|炉边|壁炉声?|蟋蟀|虫鸣|森林|自然声音?)";

/** "I'm off to bed": starts the mix that the user falls asleep to. */
export const GOODNIGHT = "我?(?:要|准备|先|去)?睡[了啦]|我?要睡觉了|我?去睡觉了|上床睡觉了|睡觉去啦";

const whole = (...patterns: string[]) => new RegExp(`^(?:${patterns.join("|")})$`, "i");

const SLEEP_DATA = whole(
  `(?:我的?|我?${PERIOD}我?)的?(?:${SLEEP}|睡[得的]|睡了|入睡时间|深睡|评分)?${HOW}`,
  `(?:我的|${PERIOD}的?)(?:睡眠(?:记录|评分|数据|趋势|情况|时长)|深睡时长|评分)`,
  `我?(?:${NIGHT})我?(?:醒了几[次回]|几点睡(?:着的?|的))`,
  `(?:${LOOK}|调出|显示|汇总|统计|复盘|解读).*(?:${SLEEP}|睡得|入睡时间|深睡(?:时间|时长|比例)?|${NIGHT}|评分)(?:${HOW})?`,
);

/** The plain ways of asking for a tool. A clause that only talks about the matter must fit none of them. */
const AGENT_REQUESTS: Record<string, RegExp> = {
  "sleep.last_night": SLEEP_DATA,
  "sleep.summary": SLEEP_DATA,
  "sleep.correlation": whole(
    "(?:查|看|分析|比较|对照|用|拿|结合).*(?:我[的最过近]|个人|本机|日记).*(?:记录|数据|评分|趋势|打卡|那几晚).*",
    "喝咖啡影响深睡吗",
  ),
  "sleep.report": whole(
    `(?:(?:${LOOK}|打开|解读|分析|生成)(?:一下)?.*|[\\s\\d一二两三四五六七八九十天周的]*)(?:睡眠报告|睡眠周报|我的报告|[这本]周睡眠故事|周报)(?:[吗呢]|[\\s\\d一二三四五六七八九十天周的]*)`,
    `(?:${LOOK}|打开|解读|分析|生成)(?:一下)?[\\s\\d一二两三四五六七八九十天周的]*报告`,
  ),
  "sleep.diary_progress": whole(
    `(?:(?:${LOOK}|打开).*)?(?:睡眠连载进度|连载进度|(?:睡眠故事|合订本)(?:进度|第几章))[吗呢]?`,
    "(?:30秒|三十秒|晨间)?打卡",
  ),
  "device.status": whole(`${LOOK}?(?:我的)?(?:设备状态|(?:设备|戒指|手环)连上了吗)`),
  "device.connect": whole("(?:连接|连上|连一下|连(?=[戒手设])|配对|绑定).*(?:戒指|手环|设备)\\s*[吗吧]?"),
  "device.measure": whole(
    "(?:开始|现在|马上|重新|再)?\\s*(?:测量|测(?:一下|一测|个)?|做(?:一下|个)?).*(?:血氧|心率|心跳|快照|体征|\\bspo2)\\s*[吗吧]?",
    "(?:现在)?(?:测血氧|测心率|健康快照)",
    "我?现在的?(?:血氧|心率|心跳)是?多少",
  ),
  "chain.connect_measure": whole("(?:连接|连上|连).*(?:戒指|手环|设备).*测.*(?:血氧|心率)\\s*[吗吧]?"),
  "dream.record":
    /^(?:记[下录]?|存[下档])(?:一个|一条|一下|个)?我?(?:昨晚|昨夜)?(?:做的|的)?(?:梦境|梦)(?:\s*$|[:：]|[\s,，]+\S|我梦[到见])/,
  "shop.open": whole("(?:打开|去|进入)(?:睡眠)?商城(?:看看|逛逛)?"),
  "shop.search": whole("(?:搜索|搜|找|查)(?:一下|一找|一搜)?.*(?:眼罩|茶|白噪音|会员|监测|好物|商品)"),
  "shop.recommend": whole(
    "(?:(?:推荐|挑)(?:一些|一个|几样|一下)?.*|(?:今天|今晚)?有(?:哪些|什么)|推荐什么)的?(?:助眠好物|眼罩|耳塞|助眠商品)\\s*[吗呢]?",
  ),
  "task.tonight": whole(
    "(?:今晚)?(?:帮我)?(?:安排|规划)(?:一下)?(?:今晚|今夜|睡前)?的?(?:任务|活动)?\\s*[吗吧]?",
    "今[晚夜](?:的|有什么|有哪些)?任务(?:安排|推荐|是什么)?\\s*[吗吧]?",
    "今夜推荐\\s*[吗吧]?",
  ),
  "sound.play": whole(
    `(?:我要)?(?:播放|放(?![不假学心弃松下])|打开(?![窗门])|听(?![到见说起得])|来点|加点|只留|换一批|换成|换个).*${SOUND}\\s*[吗吧]?`,
    "静音掩蔽",
    "(?:关[掉闭]?|去掉|清空)底噪",
    "调[小大]音量|[小大]点声|[小大]声一?点|(?:声音|音量)[小大]一?点",
    "(?:关[掉闭]?|暂?停)(?:一下)?(?:声音|音乐|雨声|白噪音)|把声音关[掉了]?|停止播放|别放了",
    GOODNIGHT,
  ),
  "persona.analyze": whole(
    "(?:分析|查看|看看|看一下|解读)(?:一下)?(?:我的)?(?:睡眠画像|睡眠类型|睡眠人格|问卷结果)\\s*[吗呢]?",
    "我的睡眠(?:画像|类型|人格)(?:是什么)?\\s*[吗呢]?",
    "我是(?:什么|哪种|哪一种)睡眠(?:人格)?(?:类型|型)\\s*[吗呢]?",
  ),
  "memory.recall": whole("还?记得(?:我(?:什么|哪些事)?)?(?:什么|哪些事|吗)", "(?:列出|查看|打开)(?:Velmo|我)的记忆"),
  "sleep.night_school.open": whole("(?:打开|进|进入)(?:Velmo)?夜校"),
  "sleep.night_school": whole("(?:查看|看|打开)(?:Velmo)?夜校(?:今晚|今天)?的?课程?"),
  "sleep.night_lab.advice": whole("(?:查看|看|打开)(?:我的)?(?:睡眠秘方|夜间实验室|Velmo实验室)", "我的秘方"),
};

const CREATIVE_REQUESTS: Record<string, RegExp> = {
  dream_recorder: whole("记梦|记录梦境|记个梦|打开(?:velmo)?记梦(?:面板)?|生成插画"),
  dream_interpret: whole("解梦|梦境解读|解(?:读|一下).{0,8}的?(?:梦境|梦)"),
  bedtime_story: whole("睡前故事|助眠故事|[讲听](?:个|一段)?(?:睡前|助眠)故事|讲一?个故事"),
  meditation: whole(
    "引导我放松|教我冥想|呼吸练习|开始呼吸练习|做(?:一个|个)?身体扫描",
    "(?:[带陪]我做?|做)(?:一?[个下])?(?:冥想|呼吸练习)|冥想\\s*478|478呼吸(?:练习)?",
  ),
  dream_standin: whole("(?:派遣|启动)梦境替身|替我看后面"),
};

const OPENING_VERB = /^(?:打开|启动|进入|开始|使用|我要)\s*/;
/** Endings that soften a request and change nothing about it. */
const SOFT_ENDING = /(?:吧|啊|呀|哦|呗|嘛|好吗|可以吗|行吗|谢谢|晚安)$/;
/** A plain request is short; a told dream may go on for long. */
const LONGEST_REQUEST = 80;

/** Whether a clause asks for the tool plainly, and does not only speak of its matter. */
export function isExplicitAgentToolRequest(toolId: string, clause: string): boolean {
  const request = AGENT_REQUESTS[toolId];
  if (!request || (clause.length > LONGEST_REQUEST && toolId !== "dream.record")) return false;
  return request.test(clause) || request.test(clause.replace(SOFT_ENDING, "").trimEnd());
}

/** Whether a lower-cased clause asks for a creative tool; its trigger phrases count only after an opening verb. */
export function isExplicitCreativeToolRequest(clause: string, { id, name, triggers }: CreativeToolWords): boolean {
  if (clause.length > LONGEST_REQUEST) return false;
  const request = clause.replace(SOFT_ENDING, "").trimEnd();
  const lowerName = name.toLowerCase();
  if ([clause, request].some((words) => words === lowerName || CREATIVE_REQUESTS[id]?.test(words))) return true;
  const object = request.replace(OPENING_VERB, "");
  return object !== request && [name, ...triggers].some((phrase) => phrase.toLowerCase() === object);
}
