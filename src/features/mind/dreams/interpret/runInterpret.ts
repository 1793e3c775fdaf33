import { cutText } from "@/core/cutText";
import { randomBase36 } from "@/core/ids";
import { localClock } from "@/core/time";
import { buildInterpretFallback, generateStructuredDreamInterpret } from "@/features/mind/ai/dreamInterpret";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import type { SleepPersona } from "@/features/user/profile/types";
import { fishedDream, pickBottle } from "../diary/bottles";
import { addDreamEntry, dreamDiary } from "../diary/diaryStore";
import { extractDreamImages } from "../diary/motifs";
import { createCompletionDispatch, createStandinDispatch, type Departure } from "../proxy/dispatch";
import { imagesOfStranger, isDreamIncomplete } from "../proxy/imagery";
import { buildDreamInterpretContext, buildPersonalImageryNotes, formatContextBlock } from "../proxy/interpretContext";
import { buildDepartureMessage } from "../proxy/letterText";
import { interpretedDreamId } from "../proxy/linkedDream";
import { loadDreamStandin } from "../proxy/standinStore";
import type { StandinMission } from "../proxy/types";
import { saveInterpretSession } from "./interpretStore";
import type { DreamInterpretSession } from "./types";

export interface ToldForReading {
  dreamText: string;
  mood?: string;
  /** The image that the user thinks matters most. */
  userGuess?: string;
}

/** Where a server sends the bottles of others, those on the phone are the user's own: no stranger echoes in them. */
const findStrangersDream = async () => {
  const found = isApiEnabled() ? await fishedDream.load() : (await pickBottle())?.content;
  return imagesOfStranger(found ?? "") || undefined;
};

/** Texts without which there is no reading; a reader may leave them empty. */
const NEEDED = ["emotionLayer", "openQuestion", "velmoWords", "standinWish"] as const;

/**
 * Reads a dream in three layers and keeps the reading. Null when it is no longer wanted: the phone changed hands, or
 * `isUnwanted` came true meanwhile.
 */
export async function runDreamInterpret(
  { dreamText: told, mood = "平静", userGuess: guess }: ToldForReading,
  persona: SleepPersona | null = null,
  isUnwanted?: Promise<boolean>,
): Promise<DreamInterpretSession | null> {
  const scope = captureMemoryScope();
  const dreamText = told.trim();
  const userGuess = guess?.trim() || undefined;
  const [bottleSnippet] = await Promise.all([findStrangersDream(), dreamDiary.load(), loadDreamStandin()]);
  const context = buildDreamInterpretContext(dreamText, persona);
  const input = {
    ...{ dreamText, mood, userGuess, bottleSnippet },
    contextBlock: formatContextBlock(context),
    personalImagery: buildPersonalImageryNotes(dreamText, context.topFreqs),
    isIncomplete: isDreamIncomplete(dreamText),
  };
  const { content } = await generateStructuredDreamInterpret(input, persona);
  if ((await isUnwanted) || !isMemoryScopeCurrent(scope)) return null;
  const spare = buildInterpretFallback(input);
  const session: DreamInterpretSession = {
    ...content,
    ...Object.fromEntries(NEEDED.map((field) => [field, content[field].trim() || spare[field]])),
    id: `interpret_${Date.now()}_${randomBase36(6)}`,
    ...{ dreamText, mood, userGuess },
    createdAt: new Date().toISOString(),
    dreamWeatherLabel: content.dreamWeatherLabel || context.weatherLabel,
    // Nobody else's dream was there to echo.
    bottleEcho: bottleSnippet && content.bottleEcho,
    localImageKeys: [...extractDreamImages({ text: dreamText, tags: [] })],
    isIncomplete: input.isIncomplete,
  };
  await saveInterpretSession(session);
  return session;
}

const PREVIEWED = 48;

export const buildInterpretPreview = ({ imageryLayers, emotionLayer }: DreamInterpretSession): string =>
  `🔮 ${imageryLayers[0]?.motif || "梦"} · 三层解梦\n\n${cutText(emotionLayer, PREVIEWED)}…\n\n点击展开，逐层拆读。`;

/** Sends Velmo into the dream that she has read: to its end where it has none, else to what was left open. */
export function dispatchFromInterpret(session: DreamInterpretSession): Promise<Departure> {
  const { id, isIncomplete, dreamText, standinWish, openQuestion } = session;
  const linkedDreamId = interpretedDreamId(id);
  if (isIncomplete) return createCompletionDispatch({ id: linkedDreamId, text: dreamText });
  return createStandinDispatch({
    wish: standinWish,
    persona: "child_self",
    risk: "curious",
    source: "user",
    linkedDreamId,
    bedtimeClosing: openQuestion,
  });
}

export const formatInterpretDispatchMessage = (mission: StandinMission, { prophecy }: DreamInterpretSession): string =>
  [buildDepartureMessage(mission), ...(prophecy ? [`🔮 解梦预言：${prophecy}`] : [])].join("\n\n");

/** Answers whether the dream stands in the diary, with what Velmo read in it. */
export function saveInterpretToDiary(session: DreamInterpretSession): Promise<boolean> {
  const { id, dreamText, mood, emotionLayer, imageryLayers, openQuestion, velmoWords } = session;
  const motifs = [...new Set(imageryLayers.map(({ motif }) => motif))];
  const text = [
    dreamText,
    "",
    `【醒来感】${emotionLayer}`,
    ...(motifs.length ? [`【意象】${motifs.join("、")}`] : []),
    `【未竟问】${openQuestion}`,
    `Velmo：${velmoWords}`,
  ].join("\n");
  return addDreamEntry({
    id: `dream-interpret-save-${id}`,
    date: localClock().date,
    text,
    tags: ["#解梦档案", ...motifs.map((motif) => `#${motif}`)],
    mood,
  });
}
