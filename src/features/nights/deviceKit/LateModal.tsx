import { type ComponentType, useEffect, useState } from "react";
import { createLog } from "@/core/log";

interface ModalProps {
  visible: boolean;
  onClose: () => void;
}

interface Props<Wanted extends ModalProps> {
  load: () => Promise<ComponentType<Wanted>>;
  modal: Wanted;
}

const log = createLog("LateModal");

/** A window whose code comes when it is first opened, for what has to be named at the app's start. */
export function LateModal<Wanted extends ModalProps>({ load, modal }: Props<Wanted>) {
  const { visible, onClose } = modal;
  const [Modal, setModal] = useState<ComponentType<Wanted> | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: tried again at each opening, not for a new way to close
  useEffect(() => {
    if (!visible || Modal) return;
    load().then(
      (loaded) => setModal(() => loaded),
      (failure: unknown) => {
        log.warn("could not be loaded", failure);
        onClose();
      },
    );
  }, [visible]);
  return Modal && <Modal {...modal} />;
}
