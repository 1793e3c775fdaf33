/*
 * Holds the state of one passage through the joining sheet: the current step, the answers, the
 * devices, and how sending went. The end functions pick the next step from the answers, with the
 * decisions themselves taken by the rules in joinRules. submit builds the request, sends it, and
 * either reports success to the caller or moves to the step that fits the failure.
 */
import { useEffect, useState } from "react";
import { joinCbti } from "@/features/mind/cbti/store/planStore";
import { clockText, wakeMinute } from "@/features/mind/insights/advice/figures";
import { getRecentSleepNights } from "@/features/nights/sleep/nightStore";
import { getApiSubjectType } from "@/features/user/account/session";
import { APP_VERSION_LABEL } from "@/features/user/legal/legalConstants";
import { defaultWakeAnchor } from "@/features/user/planMode/planEntryRules";
import { osVersion, platformName } from "@/platform/deviceInfo";
import {
  afterFailure,
  afterIntake,
  afterSafety,
  buildJoinRequest,
  DEVICES_CHANGED,
  type JoinAnswers,
  type JoinStep,
  type RefusalReason,
  startAnswers,
} from "./joinRules";
import { useDeviceChoice } from "./useDeviceChoice";

const DEVICE_INFO = { os: platformName, osVersion, appVersion: APP_VERSION_LABEL };

/** When the user woke up in his last nights, as far as that is known, by the clocks of where he slept. */
const recentWakeTimes = (): string[] =>
  getRecentSleepNights(7).flatMap((night) => {
    // Nights without a known wake time drop out, so the list may be shorter than seven or empty.
    // The test is for null alone, as minute 0 is midnight and a valid time.
    const minute = wakeMinute(night);
    return minute === null ? [] : [clockText(minute)];
  });

/** One way through the sheet, from the introduction to the sent request. */
export function useJoinFlow({ isJoining, onJoined }: { isJoining: boolean; onJoined: () => void }) {
  // Read once, at the first render, so the proposed anchor and the hint about where it came from
  // rest on the same nights.
  const [wakeTimes] = useState(recentWakeTimes);
  const [step, setStep] = useState<JoinStep>("intro");
  const [answers, setAnswers] = useState<JoinAnswers>(() => startAnswers(defaultWakeAnchor(wakeTimes)));
  const [refusal, setRefusal] = useState<RefusalReason>("server");
  // Any subject type other than "user" makes endIntro lead to the login step.
  const [isUser, setIsUser] = useState(true);
  const [isSending, setSending] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const devices = useDeviceChoice(isJoining);

  useEffect(() => {
    if (isJoining) void getApiSubjectType().then((type) => setIsUser(type === "user"));
  }, [isJoining]);

  async function submit() {
    const request = buildJoinRequest(answers, devices, DEVICE_INFO);
    // Without a complete request nothing is sent, and a tap during sending is ignored.
    if (!request || isSending) return;
    setSending(true);
    setError(null);
    const result = await joinCbti(request);
    setSending(false);
    if (result.ok) return onJoined();
    // The device list is loaded anew before the step changes, which also resets the choice to the
    // default one.
    if (result.error === DEVICES_CHANGED) devices.retry();
    const next = afterFailure(result);
    // The reason is set only when there is one; a failure without it may lead back to an earlier
    // step with a message instead.
    if (next.refusal) setRefusal(next.refusal);
    setError(next.message ?? null);
    setStep(next.step);
  }

  return {
    step,
    answers,
    refusal,
    devices,
    error,
    isSending,
    /** The wake time that is offered comes from his own nights. */
    knowsWakeTimes: wakeTimes.length > 0,
    // Merges into the latest answers, not those of the last render, so two patches in a row both
    // count. The merge is shallow: nested objects such as safety and consents have to be passed
    // whole.
    set: (patch: Partial<JoinAnswers>) => setAnswers((held) => ({ ...held, ...patch })),
    go: setStep,
    // Nobody tells his health to a form that can't be sent.
    endIntro: () => setStep(isUser ? "intake" : "login"),
    endIntake() {
      const next = afterIntake(answers);
      if (next.refusal) setRefusal(next.refusal);
      setStep(next.step);
    },
    endSafety: () => setStep(afterSafety(answers)),
    submit: () => void submit(),
  };
}

export type JoinFlow = ReturnType<typeof useJoinFlow>;
