/*
 * Holds the catalogues of keepsakes and rare events, and turns free text into their ids. Item
 * names and titles are trimmed and compared with the rows in order, by exact name or by an alias
 * that the text contains. An item that matches nothing gets an id made from its own text, while an
 * unmatched title gives undefined. Energy is looked up by id first and by the item's text second.
 */
import { cutText } from "@/core/cutText";
import { pickBy } from "./dice";
import type { Keepsake, RareEvent } from "./types";

/** The worth of a thing that nobody has a name for. */
export const CUSTOM_KEEPSAKE_ENERGY = 4;
/**
 * Marks ids made from text. getKeepsakeEnergyValue tells them apart by this prefix, so no
 * catalogue id may begin with it.
 */
const CUSTOM = "custom_";
const LONGEST_SLUG = 24;

/**
 * The aliases come as one string, split at single spaces. An alias can't hold a space itself, and
 * a doubled space would yield an empty alias, which every text contains.
 */
const keepsake = (
  id: string,
  name: string,
  emoji: string,
  energyValue: number,
  aliases: string,
  lore: string,
): Keepsake => ({ id, name, emoji, lore, aliases: aliases.split(" "), energyValue });

/** What Velmo may bring along from a dream; the first one that a text names is meant. */
// biome-ignore format: one keepsake a line
export const KEEPSAKE_CATALOG: readonly Keepsake[] = [
  keepsake("warm_stone", "一枚温热的石子", "🪨", 5, "石子 温热的石子 石头", "Velmo说，它在你掌心停留了很久，像一句还没说出口的话。"),
  keepsake("glow_key", "发光钥匙", "🔑", 8, "钥匙 发光钥匙", "不知道开哪扇门，但Velmo替你收好了。"),
  keepsake("breathing_mirror", "会呼吸的铜镜", "🪞", 10, "铜镜 镜子 会呼吸", "镜子里的人先笑了。Velmo没敢问那是谁。"),
  keepsake("shell_echo", "贝壳里的回声", "🐚", 7, "贝壳 回声", "深海里有人喊你的名字，Velmo替你听完了。"),
  keepsake("moon_thread", "一缕月光", "🌙", 6, "月光 月", "缠在指尖，天亮也不会散。"),
  keepsake("folded_leaf", "折好的树叶", "🍃", 5, "树叶 叶子", "叶脉里藏着一条你没走完的路。"),
  keepsake("glass_rain", "玻璃瓶里的雨", "🫙", 7, "雨 玻璃瓶", "那场雨只下在梦里，醒来时瓶壁还是凉的。"),
  keepsake("unwritten_page", "空白书页", "📄", 8, "书页 空白 书", "上面会浮现你还没写完的故事。"),
  keepsake("spring_petal", "一枚桃花瓣", "🌸", 6, "桃花 花瓣 桃", "春夜梦里落下的，沾着露，天亮也不会蔫。"),
  keepsake("firefly_jar", "萤火小瓶", "✨", 9, "萤火 夏夜", "夏夜里捉不住的光，Velmo替你装了一瓶。"),
  keepsake("osmanthus_sachet", "桂花香囊", "🍂", 7, "桂香 桂花 秋", "秋风经过时会醒一次，像你路过旧巷。"),
  keepsake("snow_globe", "掌心小雪球", "❄️", 8, "雪 冬 雪球", "只在你梦里下雪，醒来时玻璃还是凉的。"),
  keepsake("paper_crane", "一只纸鹤", "🕊️", 10, "纸鹤 鹤", "折痕里藏着一句没说出口的再见。"),
  keepsake("prophet_scroll", "Velmo预言卷", "🔮", 12, "预言卷 预言家 Velmo预言", "连续三次猜中明早分数，Velmo把这卷赠你收好。"),
];

/** What seldom happens in a dream. Its words stand in the letter, whatever else is told. */
export const RARE_EVENT_CATALOG: readonly RareEvent[] = [
  {
    id: "mirror_twin",
    title: "Velmo在镜子里看见了第二个你",
    emoji: "✨",
    lore: "梦境层偶尔会展出一面多余的镜子。Velmo说，那个人对你笑得很熟悉。",
    titleAliases: ["镜子里", "第二个你", "铜镜"],
    item: "一面会呼吸的铜镜",
    standinMessage: "镜子里的那个人先笑了。我没敢问那是谁——也许你们本来就该见一面。",
  },
  {
    id: "glow_key_found",
    title: "Velmo捡到了一把发光的钥匙",
    emoji: "✨",
    lore: "钥匙是温的。Velmo不知道门在哪，但她愿意替你保管。",
    titleAliases: ["发光钥匙", "捡到了"],
    item: "发光钥匙",
    standinMessage: "钥匙是温的，像握了很久的手。我不知道它开哪扇门，但我替你收好了。",
  },
  {
    id: "deep_sea_call",
    title: "Velmo听见深海有人在喊你的名字",
    emoji: "✨",
    lore: "那声音很轻，像怕吵醒你。她点了点头，没有替你回答。",
    titleAliases: ["深海", "喊你的名字", "贝壳"],
    item: "贝壳里的回声",
    standinMessage: "那声音很轻，像怕吵醒你。我替你听完了，没有回答，只是点了点头。",
  },
  {
    id: "dream_detour",
    title: "Velmo在岔路口停了很久",
    emoji: "🌫️",
    lore: "她本可以替你选一条路，却决定把选择权留到醒来之后。",
    titleAliases: ["岔路", "停了很久"],
    item: "折好的树叶",
    standinMessage: "两条路都通向远方。我替你站了一会儿，把风的方向记住了。",
  },
  {
    id: "stair_child",
    title: "Velmo在楼梯转角遇见了还没长大的你",
    emoji: "🪜",
    lore: "那个孩子没有说话，只是看了她很久，像在确认什么。",
    titleAliases: ["楼梯", "还没长大", "转角"],
    item: "一枚温热的石子",
    standinMessage: "转角那个孩子像你，又像更早的你。我替你们对视了一眼，谁都没先开口。",
  },
  {
    id: "letter_no_name",
    title: "Velmo捡到一封没有收件人的信",
    emoji: "✉️",
    lore: "信封是空的，但Velmo说拿在手里很沉。",
    titleAliases: ["没有收件人", "信", "信封"],
    item: "空白书页",
    standinMessage: "信上没有名字，我却觉得是写给你的。我没拆，替你收在枕边那侧。",
  },
  {
    id: "shoulder_snow",
    title: "Velmo说梦里下了一场只会落在肩上的雪",
    emoji: "❄️",
    lore: "雪不冷，像有人轻轻拍了你一下。",
    titleAliases: ["落在肩上", "雪"],
    item: "掌心小雪球",
    standinMessage: "那场雪只落在肩上，不冷，像安慰。我替你接了一点，装进了小球里。",
  },
  {
    id: "old_radio",
    title: "Velmo在旧电台里听见了你的呼吸",
    emoji: "📻",
    lore: "杂音里有一下很轻的下沉，像你在很深的地方翻身。",
    titleAliases: ["电台", "呼吸", "旧"],
    item: "贝壳里的回声",
    standinMessage: "电台里全是杂音，却有一下很像你的呼吸。我调了很久，没敢再放大。",
  },
  {
    id: "paper_crane_follow",
    title: "Velmo说有一只纸鹤一直跟着她",
    emoji: "🕊️",
    lore: "纸鹤不落地，像怕你醒来就忘了什么。",
    titleAliases: ["纸鹤", "跟着"],
    item: "一只纸鹤",
    standinMessage: "有只纸鹤跟了我一路，不落地。我想它大概是替你来看的，所以我没赶它走。",
  },
];

/**
 * Runs of whitespace become one underscore, so "red  lamp" turns into "red_lamp". Empty text gives
 * "unknown", which keeps the id from being a bare prefix.
 */
function slugify(text: string): string {
  return cutText(text.replace(/\s+/g, "_"), LONGEST_SLUG) || "unknown";
}

function findKeepsake(item: string): Keepsake | undefined {
  const text = item.trim();
  // The order of the catalogue decides: "月光下的雪" has an alias of moon_thread and one of snow_globe,
  // and moon_thread wins because it stands earlier. An exact name doesn't outrank an alias in an
  // earlier row, so check the rows above when adding one.
  return KEEPSAKE_CATALOG.find(({ name, aliases }) => name === text || aliases.some((alias) => text.includes(alias)));
}

/** The keepsake that an object in a letter is. */
export const resolveKeepsakeId = (item: string): string => findKeepsake(item)?.id ?? CUSTOM + slugify(item.trim());

/**
 * Works like findKeepsake, with the first matching row winning: "楼梯上的雪" is stair_child, not
 * shoulder_snow. Some aliases are a single character, so new rows placed after them may be hard to
 * reach.
 */
export function resolveRareEventId(title: string): string | undefined {
  const text = title.trim();
  const isNamed = ({ title: own, titleAliases }: RareEvent) =>
    own === text || titleAliases.some((alias) => text.includes(alias));
  return RARE_EVENT_CATALOG.find(isNamed)?.id;
}

/**
 * The id comes from resolveKeepsakeId, so a thing named twice the same way gets the same id.
 */
export const buildCustomKeepsake = (name: string): Keepsake => ({
  id: resolveKeepsakeId(name),
  name,
  emoji: "✦",
  lore: "Velmo从梦里带回来的东西。只有你知道它意味着什么。",
  aliases: [],
  energyValue: CUSTOM_KEEPSAKE_ENERGY,
});

export function getKeepsakeEnergyValue(id?: string, item = ""): number {
  const known = KEEPSAKE_CATALOG.find((row) => row.id === id);
  // A catalogue id settles the value: "paper_crane" is worth 10 whatever the item says. A custom
  // id skips the search by text and stays at 4, even if the item contains an alias. With a missing
  // or unknown id the item is searched, so "旧钥匙" finds glow_key and gives 8.
  return (known ?? (id?.startsWith(CUSTOM) ? undefined : findKeepsake(item)))?.energyValue ?? CUSTOM_KEEPSAKE_ENERGY;
}

/**
 * Gives just the parts that replace those of a letter. The id is left out, but resolveRareEventId
 * finds it again from the title.
 */
export function pickRandomRareOverlay(random = Math.random): Pick<RareEvent, "title" | "item" | "standinMessage"> {
  const { title, item, standinMessage } = pickBy(random, RARE_EVENT_CATALOG);
  return { title, item, standinMessage };
}
