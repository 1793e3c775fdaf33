/*
 * Shows a page that reads a printed code with the camera and hands the id in it to the caller.
 * While the page is visible, a hook keeps the camera permission up to date, and the answer decides
 * between a waiting text, the viewfinder and a button that asks for access. Each text from the
 * camera goes through the caller's `read`: null shows the failure text and scanning goes on, an id
 * locks the page and is passed on. The lock opens again only at the next opening.
 */
import { useEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { subscribeAppState } from "@/platform/appState";
import { askForCamera, CodeCamera, cameraPermission } from "@/platform/codeCamera";
import type { CameraPermission } from "@/platform/codeCamera.types";
import { openAppSettings } from "@/platform/links";
import {
  AppModal,
  AppText,
  Button,
  Colors,
  H5SecondaryHeader,
  LiveText,
  Radius,
  Spacing,
  TextLink,
  Typography,
} from "@/ui";
import { Camera, ScanLine } from "@/ui/lineIcons";

/** Null until the phone has answered. */
function useCamera(isWanted: boolean) {
  const [permission, setPermission] = useState<CameraPermission | null>(null);
  useEffect(() => {
    // A hidden page neither asks for the permission nor listens for the app's return.
    if (!isWanted) return;
    // A query that fails counts as a refusal, so the user gets the button instead of waiting at
    // the checking text for ever.
    const look = () => void cameraPermission().then(setPermission, () => setPermission("denied"));
    look();
    // The user may come back from the phone's settings.
    return subscribeAppState((isActive) => isActive && look());
  }, [isWanted]);

  // On the way to the settings `permission` stays as it is; the listener above reads the new
  // answer once the app is active again.
  async function ask() {
    // After a final refusal the phone doesn't ask any more.
    if (permission === "blocked") return openAppSettings();
    setPermission(await askForCamera());
  }
  return { permission, ask };
}

/**
 * Without `onCode` the picture stays on screen, but no handler hears of further codes.
 */
function Finder({ onCode }: { onCode?: (text: string) => void }) {
  return (
    <View style={styles.finder}>
      <CodeCamera onCode={onCode} />
      <View style={styles.target}>
        <ScanLine size={46} color={Colors.brand.primaryLight} />
      </View>
    </View>
  );
}

interface Props {
  visible: boolean;
  /**
   * Also called by the link for filling in by hand, so the caller can't tell that choice from a
   * plain close.
   */
  onClose: () => void;
  /** Told once at each opening. */
  onScanned: (id: string) => void;
  title: string;
  hint: string;
  /** What is said of a code that `read` can make nothing of. */
  failure: string;
  /**
   * Only null means failure: any other string, even an empty one, locks the page and goes to
   * `onScanned`.
   */
  read: (text: string) => string | null;
}

/** Reads what is printed on a device. Whoever opened it goes on from there, and closes it. */
export function CodeScanModal({ visible, onClose, onScanned, title, hint, failure, read }: Props) {
  const { top, bottom } = useSafeAreaInsets();
  const { permission, ask } = useCamera(visible);
  const [error, setError] = useState("");
  // Takes the handler away from the camera with the next render; the ref below already holds until
  // then.
  const [isDone, setDone] = useState(false);
  /** The camera may tell more before it hears that it is enough. */
  const isLocked = useRef(false);

  // Cleared at opening, because a caller that only switches `visible` keeps this component and its
  // state: a lock left from the last scan would swallow each new code.
  useEffect(() => {
    if (!visible) return;
    isLocked.current = false;
    setDone(false);
    setError("");
  }, [visible]);

  function take(text: string) {
    // An empty text is passed over without an error, since it says nothing about the code.
    if (isLocked.current || !text) return;
    const id = read(text);
    // The lock stays open here, so a wrong code can be followed by the right one without opening
    // the page again.
    if (id === null) return setError(failure);
    // Set before the caller is told: a state change would only show in the next render, and a
    // second text arriving before it would call `onScanned` twice.
    isLocked.current = true;
    setDone(true);
    onScanned(id);
  }

  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose}>
      <View style={[styles.page, { paddingTop: top, paddingBottom: bottom + Spacing.md }]}>
        <H5SecondaryHeader title={title} eyebrow="DEVICE PAIRING" close onBack={onClose} />
        <View style={styles.body}>
          <AppText style={styles.text}>{hint}</AppText>
          {permission === null ? <AppText style={styles.text}>正在检查相机权限…</AppText> : null}
          {visible && permission === "granted" ? <Finder onCode={isDone ? undefined : take} /> : null}
          {permission === "denied" || permission === "blocked" ? (
            <View style={styles.ask}>
              <Camera size={32} color={Colors.brand.primaryLight} />
              <AppText style={styles.text}>需要相机权限才能扫描二维码</AppText>
              <Button label="授权相机" onPress={() => void ask()} />
            </View>
          ) : null}
          {error ? (
            <LiveText urgent style={[styles.text, styles.error]}>
              {error}
            </LiveText>
          ) : null}
          <View style={styles.way}>
            <TextLink label="改为手动填写" onPress={onClose} />
          </View>
        </View>
      </View>
    </AppModal>
  );
}

/**
 * The font's name, not the `body` style below.
 */
const { body } = Typography.fontFamily;

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.bg.deep },
  body: { flex: 1, gap: Spacing.lg, paddingHorizontal: Spacing.lg, paddingTop: Spacing.lg },
  text: { ...Typography.styles.body, fontFamily: body, color: Colors.text.secondary, textAlign: "center" },
  error: { color: Colors.semantic.warning },
  finder: { flex: 1, maxHeight: 460, borderRadius: Radius.card, backgroundColor: Colors.bg.card, overflow: "hidden" },
  /** Bright enough to be found in a dark bedroom. */
  target: {
    position: "absolute",
    top: "20%",
    bottom: "20%",
    left: "10%",
    right: "10%",
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 2,
    borderRadius: Radius.card,
    borderColor: Colors.brand.primaryLight,
    pointerEvents: "none",
  },
  ask: { alignItems: "center", gap: Spacing.md, paddingVertical: Spacing["4xl"] },
  way: { alignItems: "center" },
});
