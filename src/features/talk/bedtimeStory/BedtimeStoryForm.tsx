/*
 * Shows one button that starts tonight's story or repeats the last one, as the request asks. A tap
 * settles the voice consent first and then submits `again`; while the night is being recorded the
 * button is disabled and the description gives the reason.
 */
import { useStored } from "@/core/useStored";
import { requestVoiceCloudConsent } from "@/features/sound/voice/voiceConsent";
import { ToolFrame } from "@/features/talk/creativeTools/forms/ToolFrame";
import type { ToolFormProps } from "@/features/talk/creativeTools/toolTypes";
import { Button } from "@/ui";
import { NO_STORY_MEANWHILE, useNightRecording } from "./nightRecording";
import { storyEpisodes } from "./store";
import { tonightListenLabel } from "./tonight";

export function Form({ tool, asked, onSubmit }: ToolFormProps) {
  const isRecording = useNightRecording();
  const again = asked?.again === true;
  // Repeating needs both the wish and a stored episode: with an empty list the label is tonight's.
  const label = useStored(storyEpisodes, ([last]) =>
    again && last ? `听「${last.title}」` : tonightListenLabel(last?.playedAt),
  );
  /** Asks for the voice's consent first: with Velmo's first words the question would lie over the dark player. */
  async function start() {
    // The answer isn't looked at: after a refusal or an error the story is still submitted.
    await requestVoiceCloudConsent("tts").catch(() => false);
    onSubmit({ again });
  }
  return (
    <ToolFrame tool={tool} desc={isRecording ? NO_STORY_MEANWHILE : tool.desc}>
      <Button label={label} disabled={isRecording} onPress={start} fullWidth />
    </ToolFrame>
  );
}
