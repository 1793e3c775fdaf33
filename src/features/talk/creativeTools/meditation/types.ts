export type MeditationPlay = "lamp" | "scan";
export type MeditationMinutes = 3 | 5 | 8;

export interface PillowTarget {
  sn: string;
  productKey: "qel_ip";
  deviceName: string;
}

/** What the user chose on the card in the chat. */
export interface MeditationChoice {
  play: MeditationPlay;
  durationMinutes: MeditationMinutes;
  voice: boolean;
  haptic: boolean;
  pillow: boolean;
  pillowTarget?: PillowTarget;
}

/** What a player runs from; both pillow fields are there, or neither. */
export interface MeditationConfig {
  play: MeditationPlay;
  durationMinutes: MeditationMinutes;
  voice: boolean;
  haptic: boolean;
  pillow?: true;
  pillowTarget?: PillowTarget;
}

export interface MeditationOutcome {
  elapsedMs: number;
  completed: boolean;
  play: MeditationPlay;
}

export interface MeditationPlayerProps {
  visible: boolean;
  config: MeditationConfig | null;
  onClose: (outcome: MeditationOutcome) => void;
}
