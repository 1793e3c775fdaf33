/** "blocked": refused for good; only the phone's settings can change it. */
export type CameraPermission = "granted" | "denied" | "blocked";

export interface CodeCameraProps {
  /** Called with the text of each code in view, again and again while it stays there. Without it nothing is read. */
  onCode?: (text: string) => void;
}
