import { useEffect, useEffectEvent, useState } from "react";
import { subscribeAlarms } from "@/core/quiet";
import { readCurrentPetInvite } from "../invites/currentInvite";
import type { PetInvite } from "../invites/rules";
import { loadPetInviteSpeakRecord, trySpeakPetInvite } from "../invites/speakRecord";

const LOOK_MS = 90_000;

interface Voice {
  canSay: () => boolean;
  say: (text: string) => void;
  /** Takes a line back: what Velmo invited to is done by now. */
  unsay: (text: string) => void;
}

/** The invitation of the moment, as long as the user sees Velmo; `say` is told one that may be spoken. */
export function useInvite(isSeen: boolean, { canSay, say, unsay }: Voice) {
  const [invite, setInvite] = useState<PetInvite | null>(null);
  const [isWaiting, setWaiting] = useState(false);
  const refresh = useEffectEvent(async (isLeft: () => boolean) => {
    const [current] = await Promise.all([readCurrentPetInvite(), loadPetInviteSpeakRecord()]);
    if (isLeft()) return;
    if (invite && invite.text !== current?.text) unsay(invite.text);
    setInvite(current);
    // What nobody hears counts as unsaid.
    const isSaid = current !== null && canSay() && (await trySpeakPetInvite(current));
    setWaiting(current !== null && !isSaid);
    if (isSaid) say(current.text);
  });
  useEffect(() => {
    if (!isSeen) return;
    let left = false;
    const look = () => void refresh(() => left);
    look();
    const timer = setInterval(look, LOOK_MS);
    const endAlarms = subscribeAlarms(look);
    return () => {
      left = true;
      clearInterval(timer);
      endAlarms();
    };
  }, [isSeen]);
  return { invite, isWaiting };
}
