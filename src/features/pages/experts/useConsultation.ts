import { useEffect, useEffectEvent, useState } from "react";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { holdAsker } from "@/features/user/account/asker";
import { getApiSubjectType } from "@/features/user/account/session";
import { sortExperts } from "./expertRecords";
import { createExpertConsultation, fetchMyExpertConsultations, fetchPublishedExperts, NO_NETWORK } from "./expertsApi";
import type { Expert, ExpertConsultation, PreferredTime } from "./types";

const LEAST_QUESTION = 10;
export const MOST_QUESTION = 500;

/** A question on its way, and the ids of those that were asked before it. */
interface Attempt {
  expertId: string;
  question: string;
  before: string[];
}

/** A question to an expert, from the choice of him to his answer. */
export function useConsultation(isShown: boolean, sleepType: string) {
  const [experts, setExperts] = useState<Expert[] | null>(null);
  const [requests, setRequests] = useState<ExpertConsultation[]>([]);
  const [chosenId, setChosenId] = useState("");
  const [question, setQuestion] = useState("");
  const [time, setTime] = useState<PreferredTime>("anytime");
  const [hasConsent, setConsent] = useState(false);
  /** A guest's nights stay on the phone. */
  const [isGuest, setGuest] = useState(false);
  const [isLoading, setLoading] = useState(false);
  const [isSending, setSending] = useState(false);
  const [lost, setLost] = useState<Attempt | null>(null);
  const [error, setError] = useState("");
  const [isSent, setSent] = useState(false);
  const [heard, setHeard] = useState("");
  /** How often something came of the button. The sheet tells it at its top, far from the button. */
  const [outcomes, setOutcomes] = useState(0);
  const tellOutcome = () => setOutcomes((count) => count + 1);

  async function load() {
    setLoading(true);
    setError("");
    void getApiSubjectType().then((type) => setGuest(type !== "user"));
    const [found, mine] = await Promise.all([fetchPublishedExperts(), fetchMyExpertConsultations()]);
    // What was read before stays readable without a network.
    if (found) setExperts(sortExperts(found, sleepType));
    else setError("暂时无法读取专家列表，请检查网络后重试。");
    if (mine) setRequests(mine);
    setLoading(false);
  }
  const open = useEffectEvent(() => void load());
  useEffect(() => {
    if (!isShown) return;
    open();
    return () => setSent(false);
  }, [isShown]);

  const chosen = experts?.find(({ remoteId }) => remoteId === chosenId) ?? experts?.[0];
  const text = question.trim();
  const canSend = Boolean(chosen) && text.length >= LEAST_QUESTION && text.length <= MOST_QUESTION && hasConsent;

  /** A lost answer doesn't mean a lost question: the user's own requests tell whether it has arrived. */
  async function findArrived({ expertId, question: asked, before }: Attempt) {
    const mine = await fetchMyExpertConsultations();
    if (mine) setRequests(mine);
    const isIt = (one: ExpertConsultation) =>
      one.expertId === expertId && one.question === asked && !before.includes(one.id);
    return { isKnown: mine !== null, consultation: mine?.find(isIt) ?? null };
  }

  async function ask(attempt: Attempt) {
    const asker = holdAsker();
    if (attempt === lost) {
      const { isKnown, consultation } = await findArrived(attempt);
      if (consultation || !isKnown) return { consultation, error: NO_NETWORK };
    }
    const { expertId, question: asked } = attempt;
    const request = { expertId, question: asked, preferredTime: time, privacyConsent: true } as const;
    const answer = await createExpertConsultation(request, await asker);
    if (answer.consultation) return { ...answer, error: "" };
    setLost(attempt);
    const { consultation } = await findArrived(attempt);
    return consultation ? { consultation, error: "" } : answer;
  }

  /** Hears a question that can't be sent yet: a cry for help may be too short to be sent. */
  function hearShort() {
    if (!text || text.length >= LEAST_QUESTION || heard === text) return;
    setHeard(text);
    hearDanger(text);
  }

  /** An expert may answer in days: help that is needed now is shown first, and the question can still be sent. */
  async function send() {
    if (!chosen || !canSend || isSending) return;
    if (heard !== text) {
      setHeard(text);
      if (hearDanger(text)) return;
      // The question is on its way whatever comes of this.
      void hearWithSecondEar(text);
    }
    setSending(true);
    setError("");
    setSent(false);
    const { remoteId: expertId } = chosen;
    const isAgain = lost?.question === text && lost.expertId === expertId;
    const attempt = isAgain ? lost : { expertId, question: text, before: requests.map(({ id }) => id) };
    const { consultation, error: failure } = await ask(attempt);
    setSending(false);
    tellOutcome();
    if (!consultation) return setError(failure);
    setRequests((known) => [consultation, ...known.filter(({ id }) => id !== consultation.id)]);
    setLost(null);
    setSent(true);
    setQuestion("");
    setConsent(false);
  }
  return {
    ...{ experts, requests, chosen, setChosenId, question, setQuestion, time, setTime, hasConsent, setConsent },
    ...{ isGuest, isLoading, isSending, error, isSent, outcomes, canSend, hearShort, send },
    reload: () => void load(),
  };
}
