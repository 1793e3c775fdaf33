import {
  createContext,
  Fragment,
  type ReactNode,
  useContext,
  useEffect,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from "react";
import type { ModalProps } from "react-native";
import { createEmitter } from "@/core/emitter";
import { Modal } from "@/platform/modal";
import { closeLayer, endMove, type Layer, newLayer, openLayer, removeLayer, subscribeLayers } from "./layers";
import { WindowStandsContext } from "./pressing";
import { ScreenShownContext } from "./screenShown";
import { ToastOverlay } from "./Toast";
import { Colors } from "./theme";

interface Drawing {
  onto: Layer;
  layer: Layer;
  content: ReactNode;
}

const drawn = createEmitter();
let drawings: readonly Drawing[] = [];

function draw(layer: Layer, drawing?: Drawing): void {
  const others = drawings.filter((other) => other.layer !== layer);
  drawings = drawing ? [...others, drawing] : others;
  drawn.emit();
}

/** Draws the window inside another one, whose contexts it then sees; its own state stays where it is written. */
function DrawnOnto({ onto, layer, content }: Drawing) {
  useLayoutEffect(() => draw(layer, { onto, layer, content }), [onto, layer, content]);
  useLayoutEffect(() => () => draw(layer), [layer]);
  return null;
}

function WindowsAbove({ layer }: { layer: Layer }) {
  const all = useSyncExternalStore(drawn.subscribe, () => drawings);
  return all
    .filter(({ onto }) => onto === layer)
    .map(({ content, layer: { id } }) => <Fragment key={id}>{content}</Fragment>);
}

const LayerContext = createContext<Layer | null>(null);

interface Props extends Omit<ModalProps, "visible" | "onRequestClose" | "onShow" | "onDismiss"> {
  visible: boolean;
  /** The user wants the window gone: by the back button, or the Escape key. */
  onRequestClose: () => void;
  /** Short confirmations stay beneath it. */
  isGrave?: boolean;
  /** How far from below the short confirmations stand, when what is above must stay in sight. */
  toastBottom?: number;
}

/**
 * The app's one kind of window. Written inside another one it is a part of it; else it opens above all that is open, and
 * after whatever closes in the same moment. Hide it instead of taking it away, or an iPhone can't tell when it is gone.
 */
export function AppModal({ visible, isGrave = false, toastBottom, children, ...modal }: Props) {
  const owner = useContext(LayerContext);
  const [layer] = useState(newLayer);
  const { isShown, under } = useSyncExternalStore(subscribeLayers, () => layer.view);

  // Closes in the clean-up: all that closes in one commit is closed before anything opens.
  useLayoutEffect(() => {
    if (!visible) return;
    openLayer(layer, owner);
    return () => closeLayer(layer);
  }, [visible, layer, owner]);
  useEffect(() => () => removeLayer(layer), [layer]);

  const content = (
    <Modal
      backdropColor={Colors.bg.deep}
      {...modal}
      visible={isShown}
      onShow={() => endMove(layer)}
      onDismiss={() => endMove(layer)}
    >
      <LayerContext value={layer}>
        <WindowStandsContext value={isShown}>
          <ScreenShownContext value={isShown}>
            {children}
            <WindowsAbove layer={layer} />
            {isGrave ? null : <ToastOverlay bottom={toastBottom} />}
          </ScreenShownContext>
        </WindowStandsContext>
      </LayerContext>
    </Modal>
  );
  return under && under !== owner ? <DrawnOnto onto={under} layer={layer} content={content} /> : content;
}
