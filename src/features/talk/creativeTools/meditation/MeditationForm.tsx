/*
 * Fits the meditation card into the form contract of the tools: it turns what was asked for into
 * starting values and passes the user's choice to onSubmit. A play other than "scan" opens the
 * lamp, and without a length 5 minutes are taken.
 */
import { asNumber } from "@/core/read";
import { requestVoiceCloudConsent } from "@/features/sound/voice/voiceConsent";
import { ToolSurface } from "../forms/ToolFrame";
import type { ToolFormProps } from "../toolTypes";
import { clampMeditationDuration } from "./breathTimeline";
import { MeditationToolCard } from "./MeditationToolCard";
import type { MeditationChoice } from "./types";

export function Form({ tool, asked, onSubmit }: ToolFormProps) {
  /** The guide's first words would ask for the cloud's voice, in the middle of the dark: better before. */
  async function start(choice: MeditationChoice) {
    // The answer is not used: a refusal or a failed request still lets the session start. With the
    // voice off nothing is asked.
    if (choice.voice) await requestVoiceCloudConsent("tts").catch(() => false);
    onSubmit({ ...choice });
  }
  return (
    <ToolSurface>
      <MeditationToolCard
        title={tool.name}
        fallbackDesc={tool.desc}
        asked={asked?.play === "scan" ? "scan" : "lamp"}
        askedMinutes={clampMeditationDuration(asNumber(asked?.durationMinutes) ?? 5)}
        onStart={start}
      />
    </ToolSurface>
  );
}
