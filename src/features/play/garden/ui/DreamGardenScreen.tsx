import { useState } from "react";
import { AppModal, type PageProps } from "@/ui";
import { GardenView } from "./GardenView";

const TOAST_GAP = 10;

/** A window forgets what it held when it goes: each opening begins with nothing chosen. */
export default function DreamGardenScreen({ visible, onClose, bagWantedAt }: PageProps<"garden">) {
  const [dockHeight, setDockHeight] = useState(108);
  return (
    <AppModal
      visible={visible}
      animationType="slide"
      onRequestClose={onClose}
      toastBottom={dockHeight + TOAST_GAP}
      aria-label="深睡花园"
    >
      <GardenView bagWantedAt={bagWantedAt} dockHeight={dockHeight} onDockHeight={setDockHeight} onClose={onClose} />
    </AppModal>
  );
}
