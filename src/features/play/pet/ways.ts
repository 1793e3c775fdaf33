/*
 * Turns what the user does with the pet into an opened page, a toast or a draft for a post.
 * Whether she can chat is asked of velmoNow at the moment of the tap, so a choice made from the
 * menu fits the present hour and not the one at which the menu was drawn.
 */
import { getPlanMode } from "@/features/mind/cbti/usePlanMode";
import { canOfferForcedWake, tryForceWake } from "@/features/mind/velmo/persona/forcedWake";
import { getPetReaction } from "@/features/mind/velmo/persona/petReactions";
import { emitDiscoverIntent } from "@/features/talk/intents";
import { buildMomentsDraft } from "@/features/talk/intents/shareDrafts";
import { isPastBedTime } from "@/features/user/planMode/planPolicy";
import { sleepPersona } from "@/features/user/profile/personaStore";
import { userProfile } from "@/features/user/profile/profileStore";
import { openPage, showToast } from "@/ui";
import { readCurrentPetInvite } from "./invites/currentInvite";
import type { PetInvite } from "./invites/rules";
import { velmoNow } from "./velmoNow";

export const canChatNow = (): boolean => velmoNow(sleepPersona.get()).snapshot.canChat;

/** What Velmo says who is asked to talk while she sleeps. */
export const refusalToTalk = (): string =>
  getPetReaction("refuse_chat", sleepPersona.get()).toast ?? "Velmo在休息…留言吧";

/** Half a screen of talk; past bed time in the sleep programme the conversation that was made for it. */
export function openTalk(): void {
  // Bed time is tested first: in the programme it leads to the companion page whether or not she
  // can chat.
  if (isPastBedTime(getPlanMode())) openPage("companion");
  else openPage(canChatNow() ? "petChat" : "petNote");
}

/**
 * The Record demands an entry for each action of an invite, so a new action without a page doesn't
 * compile.
 */
const INVITED: Record<PetInvite["action"], () => void> = {
  chapter7: () => openPage("chapter7"),
  garden: () => openPage("garden"),
  morning_checkin: () => openPage("checkIn"),
  report: () => openPage("report"),
  inbox: () => openPage("inbox"),
};
export const followInvite = ({ action }: PetInvite): void => INVITED[action]();

/** Who is awake isn't woken for energy. */
export const isWakeOffered = (): boolean => canOfferForcedWake() && !canChatNow();

async function wake(): Promise<void> {
  // The message is shown for success and failure alike; the page opens only if this call woke her,
  // not if she was awake already.
  const { ok, message, alreadyAwake } = await tryForceWake();
  showToast(message);
  if (ok && !alreadyAwake) openPage("companion");
}

function postMoment(): void {
  const persona = sleepPersona.get();
  // The nickname of the persona counts only once that persona is completed; until then the
  // profile's is used.
  const { nickname } = persona?.completedAt ? persona : userProfile.get();
  const { text, sleepScore, sleepDuration, ...draft } = buildMomentsDraft({ nickname });
  emitDiscoverIntent({
    ...draft,
    openPublish: true,
    draftText: text,
    sleepScorePrefill: sleepScore,
    sleepDurationPrefill: sleepDuration,
  });
  openPage("discover");
}

function chat(): void {
  // A refusal doesn't end the tap: the toast is followed by the page for notes, or by the
  // companion past bed time.
  if (!canChatNow()) showToast(refusalToTalk());
  openTalk();
}

/** Leads to what Velmo invites to, read anew: it may be done by now. */
async function goWhereInvited(): Promise<void> {
  // Without a current invite the tap still leads somewhere, namely to talk.
  const current = await readCurrentPetInvite();
  if (current) followInvite(current);
  else openTalk();
}

/**
 * The keys are the source of PetAction, so a renamed key changes the type too. `void` drops the
 * promises, so callers can't wait for these actions.
 */
export const PET_ACTIONS = {
  invited: () => void goWhereInvited(),
  wake: () => void wake(),
  chat,
  dream: () => openPage("dreamRecorder"),
  note: () => openPage("petNote"),
  moments: postMoment,
  soundSleep: () => openPage("soundPlayer"),
} as const;
export type PetAction = keyof typeof PET_ACTIONS;
