/*
 * Connects the programme to the app's events for as long as the shell stands: requests to open it,
 * notification taps, night pages, changes of plan mode, and the app coming and going. It draws
 * only the night veil, and not even that during a talk.
 */
import { useEffect, useEffectEvent } from "react";
import { onOpenCbti } from "@/features/mind/cbti/openCbti";
import { onPlanModeChange } from "@/features/mind/cbti/usePlanMode";
import { registerNotificationRoute } from "@/features/user/notifications/taps";
import { subscribeAppState } from "@/platform/appState";
import { closePage } from "@/ui/pages";
import { NightVeil } from "./nightMode/NightVeil";
import { cbtiNoticeRoute } from "./noticeRoute";
import { answerIntent } from "./opening";
import { beginStay, endStay, followNightPages } from "./prompting";

/** Opens the programme's sheets, on request and by itself. Stands once in the shell. */
export function CbtiHost({ isTalking }: { isTalking: boolean }) {
  // What Velmo said last may be whom to call: nothing covers a talk.
  const isBusy = useEffectEvent(() => isTalking);

  useEffect(() => onOpenCbti((intent) => void answerIntent(intent)), []);
  useEffect(() => registerNotificationRoute(cbtiNoticeRoute), []);
  useEffect(() => followNightPages(), []);
  useEffect(
    () =>
      onPlanModeChange(({ level }) => {
        // With the plan mode off, the pages that belong to the night may not stay open.
        if (level !== "off") return;
        closePage("cbtiNight");
        closePage("cbtiManage");
      }),
    [],
  );
  // This effect runs once, yet `isBusy` reads the `isTalking` of the latest render, so a talk
  // begun later still counts. Coming back to the app begins a new stay, marked as a return.
  useEffect(() => {
    const begin = (isReturn: boolean) => void beginStay({ since: Date.now(), isReturn, isBusy: () => isBusy() });
    begin(false);
    const release = subscribeAppState((isActive) => (isActive ? begin(true) : endStay()));
    return () => {
      release();
      endStay();
    };
  }, []);
  return isTalking ? null : <NightVeil />;
}
