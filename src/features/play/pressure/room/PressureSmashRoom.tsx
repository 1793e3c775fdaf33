import { AppModal, type PageProps } from "@/ui";
import { PRESSURE_SMASH_ROOM_NAME } from "../values";
import { PressureSmashCore } from "./PressureSmashCore";

/** A window forgets what it held when it goes: each opening is a new game. */
const PressureSmashRoom = ({ visible, onClose }: PageProps<"pressureRoom">) => (
  <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label={PRESSURE_SMASH_ROOM_NAME}>
    <PressureSmashCore onCancel={onClose} />
  </AppModal>
);

export default PressureSmashRoom;
