import { useDevicePanels } from "@/features/nights/deviceKit/familyPanels";
import type { ControlProps } from "../control/types";
import { HubLayout } from "./HubLayout";

/** The page of the open device: its family's own where that brings a whole one, else the hub that all share. */
export function ConnectedLayout(props: ControlProps) {
  const panels = useDevicePanels(props.state.shownAdapter?.id ?? "");
  if (!panels) return null;
  const { Page } = panels;
  return Page ? <Page {...props} /> : <HubLayout {...props} panels={panels} />;
}
