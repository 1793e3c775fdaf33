import { useEffect, useRef, useState } from "react";
import { MINUTE_MS } from "@/core/time";
import { pillowNative } from "./pillowNative";

const DRAW_MS = 500;
/** A curve that nothing follows is no longer live. */
const LIVE_MS = 3000;
const NONE: readonly number[] = [];

const readPillow = () => ({
  live: pillowNative.getLiveStatus(),
  settings: pillowNative.getSettings(),
  streamMode: pillowNative.getStreamMode(),
  intervenes: pillowNative.isAutoInterventionEnabled(),
  staysLinked: pillowNative.isBackgroundKeepAliveEnabled(),
  lastAntiSnoreAt: pillowNative.getLastAntiSnoreAt(),
  clockSec: pillowNative.getDeviceTimeSec(),
  now: Date.now(),
});

/** What is held of the pillow, drawn anew with each thing that it tells. */
export function usePillow() {
  const [pillow, setPillow] = useState(readPillow);
  const [redraw] = useState(() => () => setPillow(readPillow()));
  useEffect(() => {
    const releases = [
      pillowNative.onLiveStatus(redraw),
      pillowNative.onSettings(redraw),
      pillowNative.onAntiSnoreTriggered(redraw),
      pillowNative.onDeviceTime(redraw),
      pillowNative.onConnectionStateChange(redraw),
    ];
    const timer = setInterval(() => {
      if (pillowNative.isConnectedSync()) pillowNative.refreshDeviceTime().then(redraw, redraw);
      else redraw();
    }, MINUTE_MS);
    return () => {
      clearInterval(timer);
      for (const release of releases) release();
    };
  }, [redraw]);
  return { pillow, redraw };
}

/** The sensor tells more often than an eye follows: the newest is drawn twice a second. */
export function useSamples(): readonly number[] {
  const [shown, setShown] = useState(NONE);
  const newest = useRef({ samples: NONE, at: 0 });
  useEffect(() => {
    const release = pillowNative.onWaveformUpdate(({ samples }) => {
      if (samples.length) newest.current = { samples, at: Date.now() };
    });
    const timer = setInterval(() => {
      const { samples, at } = newest.current;
      setShown(Date.now() - at < LIVE_MS ? samples : NONE);
    }, DRAW_MS);
    return () => {
      clearInterval(timer);
      release();
    };
  }, []);
  return shown;
}
