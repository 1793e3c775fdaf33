import { cutText } from "@/core/cutText";
import { asArray, asRecord, asText, type JsonRecord } from "@/core/read";
import { placeOfWish } from "@/features/mind/ai/wishPlace";

const MOTIFS = /海|楼梯|门|火车|车站|猫|狗|鱼|鸟|雨|雪|河|桥|森林|学校|考试|房间|电梯|月亮|星|花|灯/g;

/** The images that a dream names, each once. */
export const motifsOf = (dream: string): string[] => [...new Set(dream.match(MOTIFS))];

export interface DreamInput {
  dreamText?: unknown;
  mood?: unknown;
  userGuess?: unknown;
  personalImagery?: unknown;
  bottleSnippet?: unknown;
  isIncomplete?: unknown;
}

const labelled = (message: string, label: string) => message.match(new RegExp(`${label}：\\n?(.+)`))?.[1];

/** The same wishes, read from the lines of a chat message. */
export const readDreamMessage = (message: string): DreamInput => ({
  dreamText: labelled(message, "梦境原文"),
  mood: labelled(message, "醒来情绪"),
  userGuess: labelled(message, "用户猜测"),
  bottleSnippet: labelled(message, "拾取的匿名梦瓶"),
  isIncomplete: labelled(message, "梦是否未讲完") === "是",
});

export function interpretDream(input: DreamInput) {
  const dream = asText(input.dreamText) ?? "";
  const mood = asText(input.mood) || "平静";
  const guess = asText(input.userGuess);
  const imagery = (asArray(input.personalImagery) ?? []).flatMap((item) => asText(asRecord(item)?.motif) ?? []);
  const [motif = "夜"] = [...imagery, ...motifsOf(dream)];
  const isOpen = input.isIncomplete === true;
  return {
    emotionLayer: `醒来时留在身上的是${mood}。它不急着要一个解释，只是想让你知道，昨晚有件事被轻轻碰到了，今天走得慢一点也没关系。`,
    imageryLayers: [
      { motif, personalNote: `${motif}在这个梦里站在很显眼的位置，像是在等你回头看它一眼，再决定要不要走近。` },
      { motif: "光线", personalNote: "你记得的画面都带着一点光，说明那里并不全是暗的，只是还没有完全照清楚。" },
    ],
    openQuestion: isOpen ? "如果梦再长一分钟，会看见什么？" : `${motif}若会说话，会先说哪一句？`,
    velmoWords: `我把这个梦放在枕边了，${motif}也在里面。不用今天就读懂它，有些梦像信，隔几天再看，才认得出是谁写来的。`,
    velmoGuess: `${motif}旁边的那点安静`,
    guessReveal: guess
      ? `你先看见的是「${guess}」，我先看见的是「${motif}」。把两处放在一起，刚好是同一条路的两头。`
      : `你还没有猜，那我先说：我看见的是「${motif}」。哪天你想起别的画面，再来告诉我。`,
    prophecy: isOpen ? `明早若记得${motif}，看看它后面多了什么。` : `明天也许会在路上遇见和${motif}有关的小事。`,
    standinWish: `替我再去看看${motif}那里`,
    hookItem: "小灯",
    dreamWeatherLabel: isOpen ? "🌫️ 薄雾" : "🌙 月色",
    ...(asText(input.bottleSnippet) && { bottleEcho: "那只梦瓶里也有相似的声音，像隔着水回应。" }),
  };
}

/** The texts of a reading, and how long the app's card can show them: it doesn't cut what the server has read. */
const CARD: Readonly<Record<string, number>> = {
  emotionLayer: 120,
  openQuestion: 40,
  velmoWords: 120,
  velmoGuess: 30,
  guessReveal: 100,
  prophecy: 60,
  standinWish: 40,
  hookItem: 8,
  dreamWeatherLabel: 16,
};
const MOST_IMAGERY = 3;

/** A dream's reading by a model, when nothing is missing in it. */
export function readCard(reading: JsonRecord | undefined): JsonRecord | undefined {
  const words = (value: unknown, longest: number) => cutText(asText(value)?.trim() ?? "", longest);
  const card = Object.fromEntries(
    Object.entries(CARD).map(([field, longest]) => [field, words(reading?.[field], longest)]),
  );
  const imageryLayers = (asArray(reading?.imageryLayers) ?? []).slice(0, MOST_IMAGERY).map((layer) => ({
    motif: words(asRecord(layer)?.motif, 12),
    personalNote: words(asRecord(layer)?.personalNote, 80),
  }));
  const texts = [...Object.values(card), ...imageryLayers.flatMap(({ motif, personalNote }) => [motif, personalNote])];
  const bottleEcho = words(reading?.bottleEcho, 60);
  return imageryLayers.length && texts.every(Boolean)
    ? { ...card, imageryLayers, ...(bottleEcho && { bottleEcho }) }
    : undefined;
}

export function writeLetter(message: string) {
  const place = placeOfWish(labelled(message, "用户愿望") ?? "");
  return {
    title: `从${place}带回的信`,
    acts: [
      `我到的时候天还没亮，${place}的轮廓先从雾里露出来，脚下的路有一点潮，踩上去没有声音。`,
      "走到一半，有人在窗边留了一盏灯。我停下来听了一会儿，风里有很轻的水声，还有晒过太阳的木头味。",
      "天边发白的时候，我把看见的都记下来，折成很小的一张，放进口袋，才慢慢往回走。",
    ],
    standinMessage: `我替你去过${place}了，那里比想象中安静。路我认得了，你哪天想自己去，我走在前面半步。`,
    keywords: ["灯", "水声", "雾"],
    mood: "平静里带一点期待",
    item: "半截蜡烛",
    contrastNote: "要是你亲自去，大概会在窗边多站一会儿，把那盏灯看得更久。",
  };
}

/** Three pictures of one dream; the words for the painter are English. */
export function planStoryboard(message: string) {
  const [, dream = ""] = /Dream narrative:\n([\s\S]*?)(?:\n\n|$)/.exec(message) ?? [];
  const [, mood = "moonlit indigo calm"] = /Emotional tone: .* — (.+)/.exec(message) ?? [];
  const clauses = dream.split(/[，。；！？\n]+/).filter(Boolean);
  const third = Math.max(1, Math.ceil(clauses.length / 3));
  const moments = [
    ["入梦", "a small lone figure arriving at the edge of a quiet moonlit place, mist over the ground"],
    [
      "梦深处",
      "the same small figure standing before one glowing shape much larger than life, light spilling over water",
    ],
    ["将醒", "the same small figure looking back from a hill at first light, colours fading into pale gold"],
  ] as const;
  const scenes = moments.map(([name, moment], index) => {
    const sceneText = clauses.slice(index * third, (index + 1) * third).join("，") || name;
    return {
      caption: sceneText.slice(0, 8),
      sceneText,
      prompt: `${moment}, surreal dream watercolour, cinematic light`,
    };
  });
  return { style: `surreal dream watercolour, ${mood}, one consistent silhouette`, scenes };
}
