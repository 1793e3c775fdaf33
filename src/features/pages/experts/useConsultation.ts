import { useEffect, useEffectEvent, useState } from "react";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { sortExperts } from "./expertRecords";
import { createExpertConsultation, fetchMyExpertConsultations, fetchPublishedExperts } from "./expertsApi";
import type { Expert, ExpertConsultation, PreferredTime } from "./types";

const LEAST_QUESTION = 10;
export const MOST_QUESTION = 500;

/** A question to an expert, from the choice of him to his answer. */
export function useConsultation(isShown: boolean, sleepType: string) {
  const [experts, setExperts] = useState<Expert[] | null>(null);
  const [requests, setRequests] = useState<ExpertConsultation[]>([]);
  const [chosenId, setChosenId] = useState("");
  const [question, setQuestion] = useState("");
  const [time, setTime] = useState<PreferredTime>("anytime");
  const [hasConsent, setConsent] = useState(false);
  const [phase, setPhase] = useState<"idle" | "loading" | "sending">("idle");
  const [error, setError] = useState("");
  const [isSent, setSent] = useState(false);
  const [heard, setHeard] = useState("");
  /** How often something came of the button: it is told at the sheet's top, far from there. */
  const [outcomes, setOutcomes] = useState(0);
  const tellOutcome = () => setOutcomes((count) => count + 1);

  async function load() {
    setPhase("loading");
    setError("");
    const [found, mine] = await Promise.all([fetchPublishedExperts(), fetchMyExpertConsultations()]);
    // What was read before stays readable without a network.
    if (found) setExperts(sortExperts(found, sleepType));
    else setError("暂时无法读取专家列表，请检查网络后重试。");
    if (mine) setRequests(mine);
    setPhase("idle");
  }
  const open = useEffectEvent(() => void load());
  useEffect(() => {
    if (isShown) open();
  }, [isShown]);

  const chosen = experts?.find(({ remoteId }) => remoteId === chosenId) ?? experts?.[0];
  const text = question.trim();
  const canSend = Boolean(chosen) && text.length >= LEAST_QUESTION && text.length <= MOST_QUESTION && hasConsent;

  /** An expert may answer in days: help that is needed now is shown first, and the question can still be sent. */
  async function send() {
    if (!chosen || !canSend || phase === "sending") return;
    if (heard !== text) {
      setHeard(text);
      if (hearDanger(text)) return;
      // The question is on its way whatever comes of this.
      void hearWithSecondEar(text);
    }
    setPhase("sending");
    setError("");
    const request = { expertId: chosen.remoteId, question: text, preferredTime: time, privacyConsent: true } as const;
    const answer = await createExpertConsultation(request);
    setPhase("idle");
    tellOutcome();
    if (!answer.consultation) return setError(answer.error);
    const { consultation } = answer;
    setRequests((known) => [consultation, ...known.filter(({ id }) => id !== consultation.id)]);
    setSent(true);
    setQuestion("");
    setConsent(false);
  }
  return {
    ...{ experts, requests, chosen, setChosenId, question, setQuestion, time, setTime, hasConsent, setConsent },
    ...{ phase, error, isSent, outcomes, canSend, send },
    reload: () => void load(),
  };
}
