/*
 * Turns an episode into a flat script for the class feed. Segments are taken in playback order;
 * each gives a divider, its items and, as a rule, a closing gate, and timelineOf then stamps phase
 * and id on these drafts. Two item makers do the wording: segmentItems, where blank lines become
 * slots for the AI, and trendItems, which keeps the lines as written. The functions at the end
 * work on finished items: which ones advance by themselves, and how long a gate holds the user.
 */
import type { EpisodeSegment, NightSchoolEpisode } from "../classTypes";
import type { ClassFeedGate, ClassFeedItem, ClassFeedTimeline } from "../feedTypes";
import { type NightSchoolSegmentId, nightSchoolPlaybackOrder } from "../switches";
import { CLASSMATE_WORDS, PROPHECY_HEADINGS } from "./classLines";
import { isEpisode6LabEpisode } from "./episode6";

const CLASSMATE_PAUSE_MS = 800;
/** Nobody is held back longer, however long a segment may last. */
const LONGEST_DWELL_MS: Partial<Record<ClassFeedGate, number>> = { continue: 4000, data_beat: 3500 };
const LESSON_CARD_DWELL_MS = 3000;

interface Speaker {
  classmateAlias: string;
  classmateAvatar: string;
}

/**
 * Omit on a union keeps only the keys common to all members; the conditional type applies it to
 * each member by itself, so a Draft keeps fields such as cardIndex or delayMs.
 */
type Omitted<T> = T extends unknown ? Omit<T, "id" | "phase"> : never;
type Draft = Omitted<ClassFeedItem>;

const PREFIXES: Record<Draft["kind"], string> = {
  divider: "div",
  teacher: "t",
  classmate: "c",
  lesson_card: "lc",
  gate: "gate",
  user_echo: "echo",
};

const gate = (name: ClassFeedGate): Draft => ({ kind: "gate", gate: name });
const spoken = (text: string): Draft => ({ kind: "teacher", text, speak: true });
/** Written by the AI when its turn comes. */
const slot = (llmSlot: string, templateHint?: string, speak = true): Draft => ({
  kind: "teacher",
  text: "",
  speak,
  llmSlot,
  ...(templateHint !== undefined && { templateHint }),
});

/**
 * Only a line wholly inside 「」 counts as a classmate's words. An empty pair gives an empty string,
 * which is why callers compare with undefined.
 */
const quotedWords = (line: string) => (line.startsWith("「") && line.endsWith("」") ? line.slice(1, -1) : undefined);
const classmateSays = ({ classmateAlias, classmateAvatar }: Speaker, text: string): Draft => ({
  kind: "classmate",
  text,
  alias: classmateAlias,
  avatar: classmateAvatar,
  delayMs: CLASSMATE_PAUSE_MS,
});

/** The lines without the prophecy, which the stage tells itself. */
function withoutProphecy(lines: readonly string[], { prophecy }: NightSchoolEpisode): string[] {
  // Lines are compared whole, so one is dropped only if it equals an entry exactly, brackets
  // included.
  const told: readonly (string | undefined)[] = [
    ...PROPHECY_HEADINGS,
    prophecy?.line || undefined,
    prophecy?.condition && `（${prophecy.condition}）`,
  ];
  return lines.filter((line) => !told.includes(line));
}

/**
 * A blank line becomes a slot named by segment and position, such as ns:cold_open:2 for the third
 * line; other lines are spoken trimmed and carry their own text as the hint too.
 */
const plainLines = (lines: readonly string[], slots: string): Draft[] =>
  lines.map((line, index) => {
    const text = line.trim();
    return text ? { ...spoken(text), templateHint: text } : slot(`${slots}:${index}`);
  });

const cornerLines = (lines: readonly string[], speaker: Speaker, slots: string): Draft[] =>
  lines.map((line, index) => {
    // This test comes first, so a line with these words goes to the silent wall slot even when it
    // stands in quotation brackets.
    if (line.includes(CLASSMATE_WORDS)) return slot("ns:class_corner:wall", line, false);
    const words = quotedWords(line);
    if (words !== undefined) return classmateSays(speaker, words);
    return line.trim() ? { ...spoken(line), templateHint: line } : slot(`${slots}:${index}`);
  });

function segmentItems(episode: NightSchoolEpisode, { id, lines }: EpisodeSegment, speaker: Speaker): Draft[] {
  const isLab = episode.nightLab !== undefined;
  const slots = `${isLab ? "lab" : "ns"}:${id}`;
  switch (id) {
    case "cold_open":
      return [...plainLines(lines, slots), gate("continue")];
    case "data_beat":
      return [...plainLines(lines, slots), gate(isLab ? "lab_hypothesis" : "data_beat")];
    case "main_lesson":
      return [...plainLines(lines, slots), gate(isLab ? "lab_prescription" : "continue")];
    case "class_corner":
      return [...cornerLines(lines, speaker, slots), gate("class_corner")];
    case "homework":
      return [...plainLines(lines, slots), gate("homework")];
    case "ceremony":
      return [...plainLines(withoutProphecy(lines, episode), slots), gate("ceremony")];
    default:
      // A lab speaks its closing lines as written; otherwise the AI writes every one, with the
      // given line as its hint.
      return isLab
        ? [...plainLines(lines, slots), gate("lab_seed")]
        : [...lines.map((line, index) => slot(`${slots}:${index}`, line)), gate("finish")];
  }
}

const LESSON_GATES = { pattern: "lesson_pattern", bottleneck: "lesson_bottleneck", lever: "lesson_lever" } as const;

/** The lesson on one's own trend is spoken as it is written, card by card. */
function trendItems(episode: NightSchoolEpisode, { id, lines }: EpisodeSegment, speaker: Speaker): Draft[] {
  switch (id) {
    case "main_lesson":
      // Each card is followed by its own gate, chosen by its interaction. Without episode6 the
      // segment yields nothing but its divider.
      return (episode.episode6?.lessonCards ?? []).flatMap(({ index, title, body, interaction }): Draft[] => [
        { kind: "lesson_card", cardIndex: index, title, bodyLines: body },
        { kind: "gate", gate: interaction ? LESSON_GATES[interaction] : "continue", lessonCardIndex: index },
      ]);
    case "class_corner": {
      const says = (line: string): Draft => {
        const words = quotedWords(line);
        if (words !== undefined) return classmateSays(speaker, words);
        return { kind: "teacher", text: line, speak: !line.includes(CLASSMATE_WORDS) };
      };
      return [...lines.map(says), gate("class_corner")];
    }
    case "ceremony":
      return [...withoutProphecy(lines, episode).map(spoken), gate("ceremony")];
    case "cold_open":
      return [...lines.map(spoken), gate("continue")];
    case "stinger":
      return [...lines.map(spoken), gate("finish")];
    default:
      // For the segments left over, the id is also the name of the gate.
      return [...lines.map(spoken), gate(id)];
  }
}

function timelineOf(episode: NightSchoolEpisode, speaker: Speaker, itemsOf: typeof segmentItems): ClassFeedTimeline {
  // The item maker is recognised by identity, so passing trendItems wrapped in another function
  // would hand over the whole episode instead of its segments alone.
  const order = nightSchoolPlaybackOrder(itemsOf === trendItems ? { segments: episode.segments } : episode);
  const drafts = order.flatMap((phase) => {
    const segment = episode.segments.find(({ id }) => id === phase);
    if (!segment) return [];
    const divider: Draft = { kind: "divider", label: segment.label };
    return [divider, ...itemsOf(episode, segment, speaker)].map((draft) => ({ ...draft, phase }));
  });
  // Numbers run on from 1 through the whole script, whatever the kind, as in div_1, t_2, gate_3.
  // Ids are therefore unique, but shift when an earlier item is added.
  const script = drafts.map((draft, index) => ({ ...draft, id: `${PREFIXES[draft.kind]}_${index + 1}` }));
  return { script, dataBeatOptions: episode.dataBeatOptions ?? [] };
}

export const buildEpisode6FeedTimeline = (episode: NightSchoolEpisode, speaker: Speaker): ClassFeedTimeline =>
  timelineOf(episode, speaker, trendItems);

/** The class as a flat list of what is shown and spoken, with the points at which it waits for the user. */
export const buildClassFeedTimeline = (episode: NightSchoolEpisode, speaker: Speaker): ClassFeedTimeline =>
  isEpisode6LabEpisode(episode.episodeIndex, episode.season)
    ? buildEpisode6FeedTimeline(episode, speaker)
    : timelineOf(episode, speaker, segmentItems);

export const isAutoAdvanceItem = ({ kind }: Pick<ClassFeedItem, "kind">): boolean =>
  kind !== "gate" && kind !== "user_echo";

export const getGateType = (item: ClassFeedItem): ClassFeedGate | null => (item.kind === "gate" ? item.gate : null);

export const minDwellForPhase = (
  { segments }: Pick<NightSchoolEpisode, "segments">,
  phase: NightSchoolSegmentId,
): number => segments.find(({ id }) => id === phase)?.minDwellMs ?? 0;

/** How long the user stays at a gate before he can go on. */
export function minDwellForGateItem(
  episode: Pick<NightSchoolEpisode, "segments" | "episodeIndex" | "season">,
  { phase, gate: name }: { phase: NightSchoolSegmentId; gate: ClassFeedGate },
): number {
  if (phase === "main_lesson" && isEpisode6LabEpisode(episode.episodeIndex, episode.season)) {
    // Gates with an interaction open at once, and plain ones between cards take 3 seconds,
    // whatever the segment's own dwell.
    if (name.startsWith("lesson_")) return 0;
    if (name === "continue") return LESSON_CARD_DWELL_MS;
  }
  // The cap only shortens: a continue gate in a 10-second segment holds for 4 seconds, in a
  // 2-second one for 2. Gates without a cap keep the segment's full time.
  return Math.min(minDwellForPhase(episode, phase), LONGEST_DWELL_MS[name] ?? Infinity);
}
