import { firstWish } from "@/features/mind/ai/wishPlace";
import type { DreamEntry } from "../diary/types";
import { buildCompletionWish } from "./imagery";
import { withDispatch } from "./profileRules";
import { calcRevealAfter } from "./revealTimes";
import {
  changeStandin,
  findActiveMission,
  loadDreamStandin,
  patchMission,
  standinMissions,
  standinProfile,
  standinReports,
} from "./standinStore";
import { getPersonaLabel } from "./standinTables";
import type { StandinMission, StandinSource } from "./types";

export interface DispatchRequest
  extends Pick<StandinMission, "wish" | "persona" | "risk">,
    Partial<
      Pick<
        StandinMission,
        | "isContinuation"
        | "continuationOfId"
        | "continuationChoice"
        | "isAutonomous"
        | "bedtimeClosing"
        | "source"
        | "linkedDreamId"
        | "linkedStoryEpisodeId"
      >
    > {
  /** The name of a form of the user's own. */
  customPersona?: string;
}

/** Velmo is on her way, or the user is told why not. */
export type Departure = { mission: StandinMission; refusal?: undefined } | { mission?: undefined; refusal: string };

const IN_DREAM = "Velmo还在梦里，等她回来讲完再出发吧";
const NOT_KEPT = "没有保存成功，请再试一次";
const NO_BRANCH = "没有待选分支";

const sourceOf = ({ source, isContinuation, isAutonomous }: DispatchRequest): StandinSource =>
  source ?? (isContinuation ? "continuation" : isAutonomous ? "autonomous" : "user");

type Missions = readonly StandinMission[];

/** Sends Velmo off. `also` is what changes with the departure, and never without it. */
async function depart(request: DispatchRequest, also = (missions: Missions) => missions): Promise<Departure> {
  if (!(await loadDreamStandin())) return { refusal: NOT_KEPT };
  const isInDream = findActiveMission(also(standinMissions.get()), standinReports.get()) !== null;
  if (isInDream && !request.isAutonomous) return { refusal: IN_DREAM };
  const { customPersona, ...asked } = request;
  const dispatchedAt = Date.now();
  const mission: StandinMission = {
    ...asked,
    id: `standin_${dispatchedAt}`,
    wish: request.wish.trim(),
    personaLabel: getPersonaLabel(request.persona, customPersona),
    dispatchedAt,
    revealAfter: calcRevealAfter(dispatchedAt),
    status: "dispatched",
    seriesEpisode: standinProfile.get().seriesEpisode + 1,
    bedtimeClosing: request.bedtimeClosing?.trim() || undefined,
    source: sourceOf(request),
  };
  const before = { profile: standinProfile.get(), missions: standinMissions.get() };
  const isKept = await changeStandin({
    profile: (profile) => withDispatch(profile, mission.persona, dispatchedAt),
    missions: (missions) => [mission, ...also(missions)],
  });
  if (isKept) return { mission };
  // A dream that the next start doesn't know brings no letter.
  if (standinMissions.get().some(({ id }) => id === mission.id)) {
    void changeStandin({ profile: () => before.profile, missions: () => [...before.missions] });
  }
  return { refusal: NOT_KEPT };
}

/** Sends Velmo into a dream. Refused while she is in one, unless she goes by herself. */
export const createStandinDispatch = (request: DispatchRequest): Promise<Departure> => depart(request);

/** Sends her to finish a dream that stopped half-way. */
export const createCompletionDispatch = ({ id, text }: Pick<DreamEntry, "id" | "text">): Promise<Departure> =>
  depart({
    wish: buildCompletionWish(text),
    persona: "child_self",
    risk: "curious",
    source: "completion",
    linkedDreamId: id,
    bedtimeClosing: "替我把没走完的那段走完",
  });

/** Goes on where a letter forked. */
export async function applyBranchChoice(missionId: string, choice: "a" | "b"): Promise<Departure> {
  await loadDreamStandin();
  const old = standinMissions.get().find(({ id }) => id === missionId);
  if (!old?.branchPrompt) return { refusal: NO_BRANCH };
  const continuationChoice = old.branchPrompt[choice];
  const choose = patchMission(missionId, { status: "revealed", branchChoice: choice });
  const departure = await depart(
    {
      // The choices before this one stand in the letters: after a year the wish would be a book.
      wish: `${firstWish(old.wish)}（续：${continuationChoice}）`,
      persona: old.persona,
      customPersona: old.personaLabel,
      risk: old.risk,
      isContinuation: true,
      continuationOfId: old.id,
      continuationChoice,
    },
    choose,
  );
  // A choice that was made already may be thought over; one that is still open stays so until Velmo can go.
  if (departure.refusal && old.status === "revealed") await standinMissions.change(choose);
  return departure;
}
