/*
 * Turns a mission into a finished letter: tellDream settles rarity, season and hints and has the
 * text generated, paint adds the pictures, and writeLetter puts both together with keepsake,
 * energy and notes. One dice made from the mission's id goes through the steps in a fixed order.
 * After each long step isWanted is asked, and a letter no longer wanted ends as null. The letter
 * is only returned here, not stored; picture files are the one thing kept on the way.
 */
import { cutCaption, cutText } from "@/core/cutText";
import { createLog } from "@/core/log";
import { generateDreamIllustration } from "@/features/mind/ai/dreamIllustration";
import { generateStandinReport, type StandinReportDraft } from "@/features/mind/ai/dreamProxy";
import { firstWish, placeOfWish } from "@/features/mind/ai/wishPlace";
import type { CircadianPhase } from "@/features/mind/velmo/persona/types";
import { persistDreamImageUris } from "../pictures/pictureFiles";
import { computeDeepSleepBonus } from "./deepSleep";
import { type Dice, diceOf } from "./dice";
import { rollFabrication } from "./fabrication";
import { buildDreamDebtNote } from "./imagery";
import { pickRandomRareOverlay, resolveKeepsakeId, resolveRareEventId } from "./keepsakes";
import { typedClosing } from "./letterText";
import { findLinkedDream, findPromisedItem } from "./linkedDream";
import { getPersonaArcBeat } from "./personaArcs";
import { energyOfLetter } from "./rewards";
import { getSeasonalContext, getSeasonalPromptLine, pickSeasonalKeywords, type SeasonalContext } from "./season";
import { standinProfile, standinReports } from "./standinStore";
import { getStoryHookForStandin } from "./storyHooks";
import type { StandinBranches, StandinMission, StandinReport, StandinRisk } from "./types";

const log = createLog("DreamStandin");
const RARE_CHANCE: Readonly<Record<StandinRisk, number>> = { calm: 0.08, curious: 0.12, wild: 0.16 };
const STREAK_FROM = 3;
const STREAK_CHANCE = 0.04;
const MOST_KEYWORDS = 5;
const CAPTION = 10;

/**
 * A wild dream after three nights in a row has 0.16 + 0.04 = 0.2, a calm one after two nights just
 * 0.08.
 */
export const rareChance = (risk: StandinRisk, consecutiveNights: number): number =>
  RARE_CHANCE[risk] + (consecutiveNights >= STREAK_FROM ? STREAK_CHANCE : 0);

/**
 * A calm dream offers no choice. The 的 at the end of a shortened place is taken off because the
 * sentence adds its own, which would otherwise read 的的光.
 */
export const buildBranches = ({ risk, wish }: Pick<StandinMission, "risk" | "wish">): StandinBranches | undefined =>
  risk === "calm"
    ? undefined
    : { a: `追向${cutText(placeOfWish(wish), 6).replace(/的$/, "")}的光`, b: "留在原地等雨停" };

/** A mission has one letter, whoever writes it and however often. */
export const letterIdOf = ({ dispatchedAt }: Pick<StandinMission, "dispatchedAt">): string => `report_${dispatchedAt}`;

const CHINESE = /\p{Script=Han}/u;

/** The order begins with words for the painter, and so may the names that a scene gets from it: then its act names it. */
async function paint(
  mission: StandinMission,
  season: SeasonalContext,
  dream: StandinReportDraft,
  tell: Tell,
  isWanted: () => boolean,
) {
  const { acts, mood, keywords } = dream;
  // These stand in for captions that cannot be shown, and are what remains when painting fails.
  const ownCaptions = acts.map((act) => cutCaption(act, CAPTION));
  // A caption without a Chinese character is taken for painter's words and replaced by that of the
  // act at the same index; where there is no such act it becomes empty.
  const captionOf = (caption: string, index: number) => (CHINESE.test(caption) ? caption : (ownCaptions[index] ?? ""));
  /** A caption that stops within a clause of its act shows so. */
  const toldCaption = (caption: string) => {
    // If the act goes on with a letter or digit, the caption broke off inside a clause: "走进旧" from
    // "走进旧巷，有灯" gets an ellipsis, "走进旧巷" does not. This serves the progress line alone; the stored
    // captions go without the mark.
    const rest = acts.find((act) => act.startsWith(caption))?.slice(caption.length);
    return rest && /^[\p{L}\p{N}]/u.test(rest) ? `${caption}…` : caption;
  };
  try {
    // Progress counts pictures from 1 and the acts count from 0, hence at - 1.
    const { panels, isFallback } = await generateDreamIllustration(
      [season.imageStyle, ...acts].join("。"),
      mood,
      keywords,
      Date.now(),
      (at, count, caption) => tell(`插画 ${at}/${count}：${toldCaption(captionOf(caption, at - 1))}`),
    );
    const uris = panels.map(({ imageUri }) => imageUri);
    const captions = panels.map(({ caption }, index) => captionOf(caption, index));
    // Files are not kept for a letter that nobody waits for. The await inside the object also
    // keeps a failure to store them within this try.
    return {
      imageUris: isWanted() ? await persistDreamImageUris(uris, mission.id) : [],
      panelCaptions: isFallback ? ownCaptions : captions,
    };
  } catch (failure) {
    // A failure in painting costs the letter its pictures, not its text. A failure in tellDream is
    // not caught here and reaches the caller of writeLetter.
    log.warn("插画生成失败:", failure);
    return { imageUris: [], panelCaptions: ownCaptions };
  }
}

export type Tell = (progress: string) => void;

/** A letter with the keywords that it was told with; nothing of it is kept yet. */
export interface WrittenLetter {
  letter: StandinReport;
  keywords: string[];
}

async function tellDream(mission: StandinMission, phase: CircadianPhase, dice: Dice) {
  const { wish, personaLabel, risk, isContinuation, continuationOfId, continuationChoice, source } = mission;
  // The dice is shared, so a throw added, removed or moved here shifts what the later steps draw:
  // overlay, sleep bonus, keywords and the invented detail.
  const isRareEvent = dice() < rareChance(risk, standinProfile.get().consecutiveNights);
  const rareOverlay = isRareEvent ? pickRandomRareOverlay(dice) : undefined;
  // The earlier letter may be gone, as the store keeps only the newest 50; the dream is then told
  // without its title.
  const prior = continuationOfId && standinReports.get().find(({ missionId }) => missionId === continuationOfId);
  const season = getSeasonalContext();
  const bonus = computeDeepSleepBonus(phase, undefined, dice);
  const story = getStoryHookForStandin(mission.linkedStoryEpisodeId);
  // Absent hints are passed as undefined. An item from the bedtime story goes before one promised
  // by the linked dream, and only a completion takes the linked dream's text along.
  const { content } = await generateStandinReport({
    ...{ personaLabel, risk, isContinuation, continuationChoice, rareOverlay },
    wish: firstWish(wish),
    priorTitle: prior ? prior.title : undefined,
    isAutonomous: mission.isAutonomous,
    isLazyBed: source === "lazy_bed",
    seriesEpisode: mission.seriesEpisode,
    bedtimeClosing: mission.bedtimeClosing,
    completionDreamText: source === "completion" ? findLinkedDream(mission.linkedDreamId)?.text : undefined,
    seasonalHint: getSeasonalPromptLine(season, dice),
    deepSleepHint: bonus.active ? bonus.promptHint : undefined,
    storyCliffhanger: story?.cliffhanger,
    storyHookItem: story?.hookItem ?? findPromisedItem(mission.linkedDreamId),
    storyEpisodeTitle: story?.episodeTitle,
    storyChoice: story?.choiceText,
  });
  return { content, isRareEvent, season, bonus };
}

/** Writes and paints what Velmo dreamt. May take minutes; `isWanted` ends it early. */
export async function writeLetter(
  mission: StandinMission,
  phase: CircadianPhase,
  tell: Tell,
  isWanted: () => boolean,
): Promise<WrittenLetter | null> {
  const dice = diceOf(mission.id);
  tell("Velmo正在整理梦境来信…");
  const { content, isRareEvent, season, bonus } = await tellDream(mission, phase, dice);
  if (!isWanted()) return null;
  const { title, acts, standinMessage, mood, item, contrastNote, keywords: told } = content;
  // The seasonal word comes last and doubles are dropped: three told keywords may become four,
  // while five different ones push it out.
  const keywords = [...new Set([...told, ...pickSeasonalKeywords(season, 1, dice)])].slice(0, MOST_KEYWORDS);
  tell("正在绘制梦境插画…");
  const painted = await paint(mission, season, { ...content, keywords }, tell, isWanted);
  if (!isWanted()) return null;
  const { source, seriesEpisode, isAutonomous, linkedDreamId } = mission;
  const keepsakeId = resolveKeepsakeId(item);
  const detail = rollFabrication(dice);
  // The id follows from the mission's departure, so writing again gives the same id. A rare letter
  // whose title fits no known event is noted as "dream_detour".
  const letter: StandinReport = {
    id: letterIdOf(mission),
    missionId: mission.id,
    ...{ title, acts, standinMessage, keywords, mood, item, contrastNote },
    ...painted,
    revealedAt: Date.now(),
    ...{ isRareEvent, isAutonomous, seriesEpisode, source, linkedDreamId, keepsakeId },
    branchChoices: buildBranches(mission),
    bedtimeClosing: typedClosing(mission),
    rareEventId: isRareEvent ? (resolveRareEventId(title) ?? "dream_detour") : undefined,
    dreamDebtNote: buildDreamDebtNote(),
    fabrication: detail ? { detail } : undefined,
    personaArcBeat: getPersonaArcBeat(mission.persona),
    seasonTag: season.label,
    deepSleepBonus: bonus.active ? bonus.line : undefined,
    energyEarned: energyOfLetter({ keepsakeId, item, isRareEvent }),
    isRewarded: false,
    isPosted: false,
  };
  // The second list is the one from the text, without the seasonal word and not cut to five.
  return { letter, keywords: told };
}
