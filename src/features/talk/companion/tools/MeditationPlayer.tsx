import { MeditationLampPlayer } from "../meditation/MeditationLampPlayer";
import { MeditationScanPlayer } from "../meditation/MeditationScanPlayer";
import type { MeditationConfig, MeditationOutcome } from "../meditation/types";

interface Props {
  config: MeditationConfig | null;
  onClose: (outcome: MeditationOutcome) => void;
}

/** Stands apart from the conversation's pane, so that no change of Velmo's hour ends a practice. */
export function MeditationPlayer({ config, onClose }: Props) {
  const isScan = config?.play === "scan";
  return (
    <>
      <MeditationLampPlayer visible={config !== null && !isScan} config={config} onClose={onClose} />
      <MeditationScanPlayer visible={isScan} config={config} onClose={onClose} />
    </>
  );
}
