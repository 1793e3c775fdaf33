import { useEffect, useState } from "react";
import type { SmsRequestResult } from "./login";
import { requestLoginSmsCode } from "./loginActions";

/** Asks for a code and counts down until another may be asked for. */
export function useSmsCode() {
  const [isRequesting, setRequesting] = useState(false);
  const [secondsLeft, setSecondsLeft] = useState(0);
  const isCounting = secondsLeft > 0;

  useEffect(() => {
    if (!isCounting) return;
    let tickedAt = Date.now();
    // While the user looks for the code among his messages, nothing ticks here.
    const timer = setInterval(() => {
      const passed = Math.max(1, Math.round((Date.now() - tickedAt) / 1000));
      tickedAt = Date.now();
      setSecondsLeft((seconds) => Math.max(0, seconds - passed));
    }, 1000);
    return () => clearInterval(timer);
  }, [isCounting]);

  async function request(phone: string): Promise<SmsRequestResult> {
    setRequesting(true);
    const result = await requestLoginSmsCode(phone).catch((): SmsRequestResult => ({ ok: false, message: "" }));
    setRequesting(false);
    return result;
  }

  return { isRequesting, secondsLeft, request, countDownFrom: setSecondsLeft };
}
