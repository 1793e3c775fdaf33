import { phone } from "@simulator/phone";
import { createContext, useContext, useEffect, useEffectEvent, useRef, useState } from "react";
import { type ModalProps, Modal as OpaqueModal, View } from "react-native";

export const modalsTakeTurns = (): boolean => phone.windows.areIPhones;

const WindowContext = createContext(phone.windows.app);

/** The browser's own ground is white, whatever it is told. */
const BrowserModal = ({ transparent = false, backdropColor, children, ...props }: ModalProps) => (
  <OpaqueModal {...props} transparent>
    {transparent ? children : <View style={{ flex: 1, backgroundColor: backdropColor }}>{children}</View>}
  </OpaqueModal>
);

function IPhoneModal({ visible = true, onShow, onDismiss, children, ...props }: ModalProps) {
  const place = useContext(WindowContext);
  const [window] = useState(phone.windows.newWindow);
  const [isShown, setShown] = useState(false);
  const isMounted = useRef(true);
  const shown = useEffectEvent(() => onShow?.({} as never));
  const gone = useEffectEvent(() => {
    if (!isMounted.current) return;
    setShown(false);
    onDismiss?.();
  });
  useEffect(
    () => () => {
      isMounted.current = false;
    },
    [],
  );
  useEffect(() => {
    if (!visible) return;
    setShown(phone.windows.show(window, place, () => shown()));
    return () => phone.windows.hide(window, place, () => gone());
  }, [visible, window, place]);
  return (
    <BrowserModal {...props} visible={isShown} animationType="none">
      <WindowContext value={window}>{children}</WindowContext>
    </BrowserModal>
  );
}

export const Modal = ({ onDismiss, ...props }: ModalProps) =>
  phone.windows.areIPhones ? <IPhoneModal {...props} onDismiss={onDismiss} /> : <BrowserModal {...props} />;
