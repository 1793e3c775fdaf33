/** What people tell apart by ear, and what it is called. The app's scenes have names of their own. */
const HEARD = {
  rain: "雨声",
  thunder: "雷声",
  stream: "水声",
  waterfall: "瀑布声",
  sea: "海浪声",
  gulls: "海鸥叫",
  wind: "风声",
  forest: "林子里的声音",
  birds: "鸟叫",
  fire: "柴火声",
  insects: "虫鸣",
  noise: "底噪",
} as const;
export type Heard = keyof typeof HEARD;

export interface NamedSound {
  /** What is heard; null for a sound that the app hasn't got. */
  heard: Heard | null;
  /** The scene that is meant; empty for a sound that the app hasn't got. */
  sceneId: string;
  /** What Velmo's answer calls the sound. */
  name: string;
  /** The user's own words for it, and where they stand. */
  words: string;
  at: number;
  /** The lower the rank, the surer that this one was meant among several. */
  rank: number;
}

type Row = [heard: Heard | null, sceneId: string, words: RegExp, name?: string];

const MUSIC = "歌和曲子";
export const isMusic = ({ name }: NamedSound): boolean => name === MUSIC;

/** A vacuum cleaner isn't called a fan. */
const AS_SAID = "声";

/** The order counts: a fan is no wind, a train no fire. Where rows claim the same characters, the first has them. */
const ROWS: readonly Row[] = [
  ["noise", "noise_pink", /粉红?色?噪[声音]?/],
  ["noise", "noise_brown", /[棕褐]色?噪[声音]?/],
  ["noise", "noise_white", /经典白噪|纯白噪/],
  ["noise", "noise_pink", /底噪/],
  ["rain", "rain_window", /车窗雨|雨[^，]{0,4}[窗玻]|[窗玻][^，]{0,4}雨/],
  ["rain", "rain_puddle", /水洼雨?/],
  ["rain", "rain_umbrella", /帐篷/],
  ["rain", "rain_puddle", /[屋房]檐(?:[上下底的]*[滴落]?[水雨])?|滴水/, "屋檐滴水的声音"],
  ["forest", "forest", /雨后林/],
  ["wind", "wind_grass", /草野风|风吹/],
  ["wind", "wind_chimney", /窗缝风?/],
  ["gulls", "ocean_birds", /海鸥|海鸟/],
  ["sea", "ocean_birds", /海边/],
  ["rain", "rain_terrace", /夏雨|雨[滴点]/],
  ["thunder", "rain_thunder", /[打响闷行]?雷[雨鸣声]?|轰隆隆?/],
  ["rain", "rain_umbrella", /伞下?/],
  [null, "", /绿皮火?车|火车|高铁|地铁|列车|铁[轨路]|[咣哐况]当|鲸鱼?|海豚|风[铃琴笛]/],
  ["noise", "noise_pink", /(?:电?风|电|落地|吊)扇|[吹抽]风机|风筒|吹头发|扇子|蒲扇/, AS_SAID],
  ["noise", "noise_brown", /飞机|[机客]舱|空调|冷气|油烟机|吸尘器|洗衣机|冰箱|机房|服务器|加湿器/, AS_SAID],
  ["noise", "noise_brown", /低频|嗡+|棕色?的?/],
  ["noise", "noise_pink", /(?<!奶)粉(?=的|色)/],
  [
    "noise",
    "noise_white",
    /白?[噪躁燥][声音]|白噪|白[造早皂][声音]|雪花[屏点]|没信号|电流|(?:电视|收音机|电台)[^，]{0,4}(?:[沙滋]+|雪花)|[滋嗞嘶]{2,}/,
  ],
  [
    "sea",
    "ocean",
    /海浪|潮汐|听海|浪[花头]|潮[水声]|[海涨]潮|大海|海水|[海沙]滩|波浪|(?<!流)浪(?![漫费])|海(?![报鲜苔带蜇参棠南口])/,
  ],
  ["stream", "stream", /山溪/],
  ["waterfall", "waterfall", /小瀑|瀑布/],
  ["stream", "brook", /涧流?/],
  ["wind", "wind", /远风/],
  ["insects", "crickets", /唧{2,}|叫哥哥|区区(?=叫)/],
  ["birds", "countryside", /鸟|麻?雀|[叽唧喳啾]{2,}|布谷|黄鹂|喜鹊|斑鸠|画眉/],
  ["wind", "countryside", /田园/],
  ["fire", "fireplace", /壁炉/],
  ["fire", "campfire", /[篝营]火|火堆|柴火?|烤火/],
  ["fire", "hearth", /炉边/],
  ["fire", "fire_loop", /火苗/],
  ["insects", "crickets", /蟋蟀|蛐+|蝈+|促织|油葫芦|虫(?!鸣)子?/],
  ["insects", "night_insects", /夏夜|知了|蝉/],
  ["rain", "forest_night", /雨夜/],
  ["stream", "stream", /溪[水流]?|流水|[小山水]沟|河(?![南北])|泉水?|水流/],
  ["forest", "forest", /森林|林间|[树竹雨]林|林子|大?自然(?!一?[点些])/],
  ["insects", "crickets", /[虫夜]鸣/],
  ["wind", "wind_grass", /树叶|草原/],
  ["fire", "fireplace", /炉火|火炉|烧火|[噼劈]+[里哩]?啪+|炭火|(?<![上恼发])火(?![锅箭气大])/],
  ["rain", "rain_terrace", /[下落]雨|雨[声生]?|淅+沥+|落水声?/],
  ["wind", "wind", /刮.?风|风(?![格景湿油])[声生]?/],
  ["stream", "stream", /哗+啦*|潺+|叮咚|(?<![口喝胶])水(?![果杯瓶煮管])[声生]?/],
  ["noise", "noise_white", /沙沙+/],
  ["noise", "noise_pink", /呼呼+/],
  [
    null,
    "",
    /青[蛙瓦]|蛤蟆|田鸡|[蛙蟾]|呱呱|(?:小?猫咪?|猫猫)(?:打?呼噜+)?|呼噜+|咕噜+|羊水|胎[音心]|心跳|[轮渔货大小]?船|发动机|引擎|拖拉机|突突+|[叮当咚铛嘀嘟哒嗒吱嘎滋啦咕]{2,}|咖啡[馆店厅]|麻将|车声|铃铛?|口哨|喇叭|[狗羊牛鸡鸭](?:叫|声)|马蹄|键盘|打字|翻书|[下落]?雪|时钟|钟摆|秒针|滴答/,
  ],
  [
    null,
    "",
    /[大小中]?提琴|[钢古口竖胡]琴|古?筝|二胡|琵琶|吉他|琴|笛子?|箫|唢呐|萨克斯|八音盒|颂?钵|[腰锣]?鼓点?|木鱼|[敲撞]钟|钟声|念经|诵经|[念听]佛|佛[经号]|[梵禅]音?|交响乐?|古典|[京评越豫川粤昆]剧|[大老京评唱]?戏(?!剧)|评[书弹]|相声|说书|播客|广播|人声|说话|asmr/i,
  ],
  [null, "", /[一两]首|[摇催安][篮眠]曲|[儿老情]歌|[轻纯]?音乐|歌(?!词)|乐曲|曲[子儿]?|唱|旋律/, MUSIC],
];

/** What was asked for, where the app has only something like it: a fan is a noise. */
export const standsInFor = ({ heard, name }: NamedSound): string | null =>
  heard && name !== HEARD[heard] ? name : null;

/** All that a text names, in the order in which it does. */
export function soundsNamedIn(text: string): NamedSound[] {
  const found: NamedSound[] = [];
  for (const [rank, [heard, sceneId, pattern, given]] of ROWS.entries()) {
    for (const { 0: words, index: at } of text.matchAll(new RegExp(pattern, `g${pattern.flags}`))) {
      if (found.some((other) => at < other.at + other.words.length && other.at < at + words.length)) continue;
      const name =
        given === AS_SAID ? words + given : (given ?? (heard ? HEARD[heard] : words.length > 1 ? words : `${words}声`));
      found.push({ heard, sceneId, name, words, at, rank });
    }
  }
  return found.sort((one, other) => one.at - other.at);
}
