import type { PageProps } from "@/ui/pages";
import { MeditationLampPlayer } from "./MeditationLampPlayer";
import { MeditationScanPlayer } from "./MeditationScanPlayer";
import type { MeditationOutcome } from "./types";

/** Lies above the conversation, so that no change of Velmo's hour ends a practice. */
export default function MeditationPage({ visible, config, onEnd, onClose }: PageProps<"meditation">) {
  const isScan = config.play === "scan";
  function end(outcome: MeditationOutcome) {
    onClose();
    onEnd(outcome);
  }
  return (
    <>
      <MeditationLampPlayer visible={visible && !isScan} config={config} onClose={end} />
      <MeditationScanPlayer visible={visible && isScan} config={config} onClose={end} />
    </>
  );
}
