/*
 * Writes what Velmo has to tell about the dreams she is sent into: a letter in three acts, a short
 * note about the user, and a story that joins her dream with the user's. The letter is the
 * structured one: the request becomes a list of instructions, the reply is read as JSON, and a
 * letter built by rules stands by. A rare event is laid over the result at the very end. The note
 * and the joined story are plain texts from callAI, each with its own local text as fallback.
 */
import { cutText } from "@/core/cutText";
import { asArray, asText } from "@/core/read";
import { callAI } from "./callAI";
import { joinLines } from "./joinLines";
import { generate, readJsonReply } from "./jsonReply";
import { DREAM_STANDIN_SYSTEM_PROMPT, VELMO_SIDE_NOTE_SYSTEM_PROMPT } from "./prompts/dreams";
import type { AiChatResult, Generated } from "./types";
import { placeOfWish } from "./wishPlace";

/**
 * Only the wish is required. Most other fields add a line to the mission when they are present,
 * and a few also shape the letter built by rules.
 */
export interface StandinReportRequest {
  /** What Velmo is to dream. */
  wish: string;
  /** The form that Velmo takes in the dream. */
  personaLabel?: string;
  risk?: "calm" | "curious" | "wild";
  isContinuation?: boolean;
  priorTitle?: string;
  continuationChoice?: string;
  /** Velmo dreamt on without being asked. */
  isAutonomous?: boolean;
  /** The user is awake and still in bed. */
  isLazyBed?: boolean;
  seriesEpisode?: number;
  /** A rare event of the dream; its words stand whatever the model writes. */
  rareOverlay?: { title?: string; standinMessage?: string; item?: string } | null;
  bedtimeClosing?: string;
  /** A half-remembered dream that the letter is to complete. */
  completionDreamText?: string;
  seasonalHint?: string;
  deepSleepHint?: string;
  storyCliffhanger?: string;
  storyEpisodeTitle?: string;
  storyChoice?: string;
  storyHookItem?: string;
}

export interface StandinReportDraft {
  title: string;
  /** Three acts. */
  acts: string[];
  standinMessage: string;
  keywords: string[];
  mood: string;
  item: string;
  contrastNote: string;
}

/**
 * Tones by risk. A request without a risk, or with one not listed here, is described as calm.
 */
const FLAVOURS: Readonly<Record<string, string>> = {
  wild: "剧情可自我改写，意象更超现实",
  curious: "多一些意外意象",
  calm: "温柔平稳",
};
const ACTS = 3;

/**
 * Builds a full letter without a model. The item is the rare event's if there is one, else the
 * story's hook item, else the warm pebble.
 */
export function buildStandinFallback({ wish, rareOverlay, storyHookItem }: StandinReportRequest): StandinReportDraft {
  // Shortened because the place is set into the title and into the third act.
  const place = cutText(placeOfWish(wish), 40);
  return {
    title: rareOverlay?.title || `Velmo在${place}等你`,
    acts: [
      "薄雾里出现你想见的地方，空气有雨后的味道。",
      "我先你半步踏上了那条路。",
      `天边亮起一线光，${place}在远处安静等着。`,
    ],
    standinMessage: rareOverlay?.standinMessage || "我替你去看了。那里有你想见的光——我确定，那就是你想去的地方。",
    keywords: ["路", "光", "风"],
    mood: "平静中带期待",
    item: rareOverlay?.item || storyHookItem || "一枚温热的石子",
    contrastNote: "你若亲自去，也许会多停一会儿，但我替你记住了那一刻。",
  };
}

/** Letters take only real texts: a number where words belong is no letter. */
const read = (value: unknown) => asText(value)?.trim() ?? "";
/**
 * Blanks and values that aren't texts go before the cut: with a limit of 3, ["a", 3, "", "b"]
 * gives "a" and "b".
 */
const readList = (value: unknown, most: number) => (asArray(value) ?? []).map(read).filter(Boolean).slice(0, most);

/**
 * Title, message and three acts make a letter, and without one of them the result is null.
 * Keywords, mood, item and contrast note have stock words to fall back on, so their absence
 * rejects nothing.
 */
export function parseStandinReportJson(text: string): StandinReportDraft | null {
  const reply = readJsonReply(text);
  const title = cutText(read(reply?.title), 20);
  const standinMessage = read(reply?.standinMessage);
  const acts = readList(reply?.acts, ACTS);
  // readList has already cut the acts to three, so only too few of them can occur here.
  if (!title || !standinMessage || acts.length < ACTS) return null;
  const keywords = readList(reply?.keywords, 4);
  return {
    title,
    acts,
    standinMessage,
    keywords: keywords.length ? keywords : ["梦", "夜", "路"],
    mood: read(reply?.mood) || "平静",
    item: read(reply?.item) || "一缕月光",
    contrastNote: read(reply?.contrastNote) || "你醒来时，会记得我替你看过的风景。",
  };
}

function describeStory(request: StandinReportRequest): string | undefined {
  const { storyCliffhanger, storyEpisodeTitle, storyChoice } = request;
  // The cliffhanger carries the line: without it, an episode title or a choice alone is not
  // mentioned.
  if (!storyCliffhanger) return undefined;
  const title = storyEpisodeTitle ? `「${storyEpisodeTitle}」` : "";
  const choice = storyChoice ? ` 用户选择：${storyChoice}` : "";
  return `枕边连载悬念（须温柔回应）：${title} ${storyCliffhanger}${choice}`;
}

/**
 * Gathers the optional facts as one instruction each. The line about the previous episode needs
 * both isContinuation and a priorTitle, while the user's choice is told even without them.
 */
function describeMission(request: StandinReportRequest): string {
  const { personaLabel, priorTitle, continuationChoice, seriesEpisode, rareOverlay } = request;
  const { bedtimeClosing, completionDreamText, storyHookItem } = request;
  return joinLines([
    `用户愿望：${request.wish}`,
    personaLabel && `入梦时的Velmo：${personaLabel}`,
    `梦境风味：${FLAVOURS[request.risk ?? "calm"] ?? FLAVOURS.calm}`,
    request.isContinuation && priorTitle && `连续剧续集，上一集：${priorTitle}`,
    continuationChoice && `用户选择了：${continuationChoice}`,
    request.isAutonomous && "Velmo自己续了一集梦，用户未吩咐",
    request.isLazyBed && "赖床加成：用户正在赖床，梦境应更软、更慢、像时间被拉长",
    seriesEpisode && `第 ${seriesEpisode} 集`,
    request.seasonalHint,
    request.deepSleepHint,
    rareOverlay?.title && `梦境奇遇：${rareOverlay.title}`,
    bedtimeClosing && `用户睡前说：若醒来还记得，请告诉我——${bedtimeClosing}（请在 standinMessage 末尾温柔回应这句话）`,
    completionDreamText &&
      `用户记了一半的梦（未竟）：${completionDreamText}。请替用户补完「没走完/没打开门/没说完」的部分，不要推翻已有情节。`,
    describeStory(request),
    storyHookItem && `故事伏笔物件，优先作为 item 带回：${storyHookItem}`,
  ]);
}

/** The letter that Velmo brings back from a dream. */
export async function generateStandinReport(request: StandinReportRequest): Promise<Generated<StandinReportDraft>> {
  const startedAt = Date.now();
  const { content, isFallback } = await generate({
    message: describeMission(request),
    systemPrompt: DREAM_STANDIN_SYSTEM_PROMPT,
    options: { temperature: request.risk === "wild" ? 0.95 : 0.88, maxTokens: 700, fallback: "" },
    local: buildStandinFallback(request),
    read: parseStandinReportJson,
  });
  // Laid over the content after generate, because a model's letter may have ignored the event. The
  // local letter was built with the same words, so there it changes nothing. An empty or missing
  // part leaves the letter's own text.
  const rare = request.rareOverlay;
  const letter = {
    ...content,
    title: rare?.title || content.title,
    item: rare?.item || content.item,
    standinMessage: rare?.standinMessage || content.standinMessage,
  };
  // The time covers the whole way from describing the mission to the finished letter.
  return { content: letter, isFallback, latencyMs: Date.now() - startedAt };
}

/** The letter for a single wish, as plain text. */
export async function generateDreamStandin(wish: string): Promise<Omit<AiChatResult, "usedApi">> {
  // What remains besides the content is isFallback and latencyMs, just the two fields that the
  // result needs next to its text.
  const { content, ...outcome } = await generateStandinReport({ wish, personaLabel: "冒险家", risk: "calm" });
  const acts = content.acts.map((act, i) => `【第${i + 1}幕】${act}`);
  // The empty entries become blank lines around the acts.
  const text = [`🫳 ${content.title}`, "", ...acts, "", `Velmo对你说：${content.standinMessage}`].join("\n");
  return { text, ...outcome };
}

export interface SideNoteContext {
  /** The note made by rules; it stands where the model says nothing. */
  ruleBasedNote: string;
  topImagery: { keyword: string; count: number }[];
  /** Nights by the form that Velmo took. */
  personaProgress: Record<string, number>;
  consecutiveNights: number;
  totalDispatches: number;
  seriesEpisode: number;
  recentTitles: string[];
  seasonalLabel: string;
}

/**
 * Counted after quotes and outer blanks are removed; a shorter remark is taken for no note at all.
 */
const SHORTEST_NOTE = 5;

/** What Velmo noticed about somebody who sends her into dreams. */
export async function generateVelmoSideNote(context: SideNoteContext): Promise<AiChatResult> {
  const { ruleBasedNote, topImagery, personaProgress, recentTitles } = context;
  const imagery = topImagery.map(({ keyword, count }) => `${keyword}×${count}`);
  // Forms that Velmo has not yet taken are left out: { a: 3, b: 0 } gives "a:3晚" alone. If none is
  // left, the message says 尚无.
  const forms = Object.entries(personaProgress).flatMap(([id, nights]) => (nights > 0 ? `${id}:${nights}晚` : []));
  const message = joinLines([
    `规则侧写草稿：${ruleBasedNote}`,
    `常出现意象：${imagery.join("、") || "尚无"}`,
    `形态派遣：${forms.join("、") || "尚无"}`,
    `连续派遣：${context.consecutiveNights} 晚 · 总计 ${context.totalDispatches} 封来信 · 连续剧第 ${context.seriesEpisode} 集`,
    recentTitles.length && `最近来信：${recentTitles.join("；")}`,
    `当季：${context.seasonalLabel}`,
    "请输出侧写正文，不要引号、不要标题，只要一两句话。",
  ]);
  const options = { temperature: 0.82, maxTokens: 120, fallback: ruleBasedNote, isMaterial: true };
  const reply = await callAI(message, options, VELMO_SIDE_NOTE_SYSTEM_PROMPT);
  // The prompt asks for no quotes, but a model may add them. The g flag lets one pass take a mark
  // from the front and one from the end: 「你总在找海」 becomes 你总在找海, which at five characters is just
  // long enough.
  const text = reply.text.replace(/^["「]|["」]$/g, "").trim();
  // The note by rules isn't measured itself, so it is returned at whatever length it has. The flag
  // is set because the shown words are then not the model's.
  return text.length < SHORTEST_NOTE ? { ...reply, text: ruleBasedNote, isFallback: true } : { ...reply, text };
}

/** Weaves Velmo's dream and the user's own of the same night into one. */
export function generateStandinMerge(
  letter: Pick<StandinReportDraft, "title" | "acts" | "standinMessage" | "mood">,
  dream: { date: string; mood: string; text: string },
  fallback?: string,
): Promise<AiChatResult> {
  // Both dreams stand in the system prompt, so the model sees them side by side with their titles,
  // dates and moods. The user's dream is also sent as the message.
  const systemPrompt = `你是Velmo。昨夜用户做了自己的梦，你同时替用户走了另一个平行的梦。请把两条梦线温柔地织成一段连贯的叙事，约 250 字，找出彼此呼应的意象，不编造用户没有讲过的情节。

Velmo的梦境标题：${letter.title}
Velmo经历的三幕：${letter.acts.join(" / ")}
Velmo对用户说：${letter.standinMessage}

用户真实梦（${dream.date}，${dream.mood}）：
${dream.text}`;
  // Used when the caller brings no fallback or an empty one. It quotes only the letter's title and
  // mood, so it claims nothing about what the user dreamt.
  const local = `你的梦与我替你走的梦，像两条平行的河——今夜它们碰了碰岸。${letter.title}里回响着你梦里的情绪，而你的梦里也留着我带回来的${letter.mood}。`;
  const options = { temperature: 0.88, maxTokens: 550, fallback: fallback || local, isMaterial: true };
  return callAI(dream.text, options, systemPrompt);
}
