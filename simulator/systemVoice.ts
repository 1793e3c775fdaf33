import { wait } from "@/core/async";
import type { SystemVoiceOptions } from "@/platform/systemVoice.types";
import { hum } from "./hum";
import type { Speaker } from "./speaker";

const RATE = 24_000;

interface Utterance {
  text: string;
  stop(): void;
}

function join(pieces: Int16Array[]): Int16Array {
  const whole = new Int16Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}

/** The voice that every phone has: the browser's own, or a hum as long as the text where the browser has none. */
export function createSystemVoice(speaker: Speaker) {
  let current: Utterance | null = null;
  const settings = {
    /** "broken" fails at once, "stuck" never comes to an end. */
    fault: null as "broken" | "stuck" | null,
  };
  const end = (utterance: Utterance, tell: () => void) => {
    if (current !== utterance) return;
    current = null;
    tell();
  };

  async function humAloud(text: string, options: SystemVoiceOptions) {
    const samples = join([...hum(text, "system", RATE, 0.19 / options.rate)]);
    const utterance: Utterance = { text, stop: () => undefined };
    current = utterance;
    await speaker.open();
    if (current !== utterance) return;
    if (settings.fault === "broken") return end(utterance, options.onError);
    const silence = speaker.play(samples, RATE, speaker.now());
    utterance.stop = () => {
      silence();
      options.onStopped();
    };
    options.onStart();
    if (settings.fault === "stuck") return;
    await wait((samples.length / RATE) * 1000);
    end(utterance, options.onDone);
  }

  function speakInBrowser(text: string, options: SystemVoiceOptions) {
    const speech = new SpeechSynthesisUtterance(text);
    // Kept as long as it sounds: a browser forgets the events of one that nobody holds.
    const utterance = { text, speech, stop: () => speechSynthesis.cancel() };
    current = utterance;
    Object.assign(speech, { lang: "zh-CN", rate: options.rate, pitch: options.pitch });
    speech.onstart = options.onStart;
    speech.onend = () => end(utterance, options.onDone);
    speech.onerror = ({ error }) => {
      if (error === "canceled" || error === "interrupted") options.onStopped();
      else if (current === utterance) void humAloud(text, options);
    };
    speechSynthesis.speak(speech);
  }

  return Object.assign(settings, {
    speak(text: string, options: SystemVoiceOptions) {
      const hasVoices = typeof speechSynthesis !== "undefined" && !settings.fault;
      if (hasVoices) speakInBrowser(text, options);
      else void humAloud(text, options);
    },
    stop() {
      const utterance = current;
      current = null;
      utterance?.stop();
    },
    /** What is being said. */
    text: () => current?.text ?? null,
  });
}
