import { useRef, useState } from "react";
import { completeNightActAndGainSeed, type NightActReward } from "@/features/mind/seeds/bag";
import { OWN_LINE_CARD } from "@/features/mind/seeds/cards";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { getPrivacyConsentSync } from "@/features/user/consent/consentStore";
import { dismissKeyboard } from "@/platform/keyboard";
import type { ActScript } from "./script";

type ActPhase = "pick" | "drop" | "hold" | "done";

/** One act from the choice of a card to its seed. It begins anew with each opening. */
export function useNightAct(script: ActScript) {
  const [phase, setPhase] = useState<ActPhase>("pick");
  const [pickedId, pick] = useState<string | null>(null);
  const [line, setLine] = useState("");
  /** The line with what had no room in it. */
  const [whole, setWhole] = useState("");
  /** Both ears have let the user's line pass: until then it stands nowhere but in his hand. */
  const [isHeard, setHeard] = useState(false);
  const [isBusy, setBusy] = useState(false);
  const [reward, setReward] = useState<NightActReward | null>(null);
  const ear = useRef(Promise.resolve(false));

  const card = script.cards.find(({ id }) => id === pickedId);
  const isOwn = pickedId === OWN_LINE_CARD;
  const title = (isOwn && line) || card?.title || "";

  function write(typed: string, all: string) {
    setLine(typed);
    setWhole(all);
  }

  /** Takes the user's line back: something else matters now. */
  function putAway() {
    setPhase("pick");
    pick(null);
    write("", "");
  }

  async function listen(): Promise<boolean> {
    const isInDanger = await hearWithSecondEar(whole, "words", () => {
      ear.current = Promise.resolve(true);
    });
    if (isInDanger) putAway();
    else setHeard(true);
    return isInDanger;
  }

  function take() {
    dismissKeyboard();
    if (isOwn && hearDanger(whole)) return putAway();
    // Without the cloud the line stays on the phone, and is heard there alone.
    const isSent = isOwn && getPrivacyConsentSync().cloudHealthSync;
    setHeard(!isSent);
    ear.current = isSent ? listen() : Promise.resolve(false);
    setPhase("drop");
  }

  async function complete() {
    if (isBusy || !card) return;
    setBusy(true);
    const { eventId, seedId, name: eventName, vessel } = script;
    const residue =
      vessel === "bottle" ? { residueId: card.id, ...(isOwn && { residueNote: line }) } : { residueNote: title };
    const isInDanger = await ear.current;
    const gained = isInDanger ? null : await completeNightActAndGainSeed({ eventId, seedId, eventName, ...residue });
    setBusy(false);
    if (isInDanger) putAway();
    if (!gained) return;
    setReward(gained);
    setPhase("done");
  }

  return {
    ...{ phase, pickedId, pick, line, write, isOwn, title, isBusy, reward, take, complete },
    canTake: isOwn ? line !== "" : card !== undefined,
    /** What the vessel shows. */
    laid: isHeard ? title : (card?.title ?? ""),
    lay: () => setPhase("hold"),
  };
}

export type NightActPlay = ReturnType<typeof useNightAct>;
