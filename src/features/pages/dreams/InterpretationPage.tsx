/*
 * Shows a dream interpretation one layer at a time, under a moon that fills as the reader goes on.
 * Until a session arrives the page shows a waiting frame; then Reading turns the session into
 * steps and holds two states, the current layer and how the finale ended. Frame lays out both
 * cases and knows nothing of the session. On the last layer the button that leads on gives way to
 * the deeds of the finale, which find the session in the store by its id. Sending or postponing
 * swaps those for a farewell whose button closes the page.
 */
import { type ComponentRef, type ReactNode, useEffect, useRef, useState } from "react";
import { ActivityIndicator, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useStored } from "@/core/useStored";
import { dreamInterprets } from "@/features/mind/dreams/interpret/interpretStore";
import type { DreamInterpretSession } from "@/features/mind/dreams/interpret/types";
import { DeedButton } from "@/features/talk/dreams/cards/DeedButton";
import { Ink, paperStyles } from "@/features/talk/dreams/cards/paper";
import { handleInterpretDispatch, handleInterpretSaveDiary } from "@/features/talk/dreams/controller/deeds";
import {
  AppModal,
  AppText,
  Button,
  Colors,
  Layout,
  LiveText,
  openPage,
  type PageProps,
  PressedPageContext,
  Spacing,
  TextLink,
  Typography,
  useReadingWindow,
} from "@/ui";
import { DrawnText } from "@/ui/DrawnText";
import { type InterpretStep, interpretSteps } from "./interpretSteps";
import { useOpening } from "./useOpening";
import { WaxingMoon } from "./WaxingMoon";

/** A short thought stands larger than one that fills the screen. */
const SHORT = 24;

/**
 * The length of each single thought decides its size, so both sizes can stand in one layer: 24
 * characters are still large, 25 are not. The texts serve as keys, so they must differ within a
 * step.
 */
function Thought({ step: { tag, thoughts, notes, imagery = [], weather } }: { step: InterpretStep }) {
  return (
    <View style={styles.thought}>
      <LiveText style={styles.tag}>{tag}</LiveText>
      {thoughts.map((thought) => (
        <AppText key={thought} style={thought.length > SHORT ? styles.long : styles.large}>
          {thought}
        </AppText>
      ))}
      {weather ? (
        <View style={styles.motif}>
          <DrawnText style={styles.large}>{weather}</DrawnText>
        </View>
      ) : null}
      {imagery.map(({ motif, personalNote }) => (
        <View key={motif} style={styles.motif}>
          <AppText style={styles.large}>{motif}</AppText>
          {personalNote ? <AppText style={styles.note}>{personalNote}</AppText> : null}
        </View>
      ))}
      {notes.map((note) => (
        <AppText key={note} style={styles.note}>
          {note}
        </AppText>
      ))}
    </View>
  );
}

interface FinaleProps {
  session: DreamInterpretSession;
  onSent: () => void;
  onLater: () => void;
  /** The archive opens in place of this page, and this page from there. */
  onClose: () => void;
}

/**
 * Holds no outcome of its own. It reports through onSent and onLater, and Reading then puts the
 * farewell in its place.
 */
function FinaleButtons({ session: { id }, onSent, onLater, onClose }: FinaleProps) {
  // What the store no longer holds can't be sent or saved.
  const isKept = useStored(dreamInterprets, ({ sessions }) => sessions.some((session) => session.id === id));
  // The result goes two ways: it moves the finale on through onSent, and it is returned to the
  // DeedButton that ran the deed. A false result leaves the finale open.
  const send = async () => {
    const isSent = await handleInterpretDispatch(id);
    if (isSent) onSent();
    return isSent;
  };
  const openArchive = () => {
    onClose();
    openPage("dreamArchive");
  };
  return (
    <>
      {isKept ? <DeedButton label="让Velmo替我看后面" doneLabel="已入梦" variant="primary" run={send} /> : null}
      {isKept ? (
        <DeedButton label="记入梦日记" doneLabel="已记入梦日记" run={() => handleInterpretSaveDiary(id)} />
      ) : null}
      <View style={styles.links}>
        <TextLink label="打开解梦档案" onPress={openArchive} />
        <TextLink label="稍后再说" onPress={onLater} />
      </View>
    </>
  );
}

/**
 * Up to this window height the moon gets no room above it. At 800 the surplus is 180 and a third
 * of it, 60, becomes the top padding; at 600 the difference is negative and the floor of 0 holds.
 */
const LOW_SCREEN = 620;

interface FrameProps {
  /** Which of the layers the page shows: each is read from its beginning. */
  layer?: number;
  share: number;
  children: ReactNode;
  footer?: ReactNode;
}

/** The moon above, the words in the middle, what can be done below, in the reach of a thumb. */
function Frame({ layer = 0, share, children, footer }: FrameProps) {
  // Reading returns a Frame at the same place in both of its branches, so React keeps this
  // ScrollView from layer to layer, and its offset with it. That is why the effect has to scroll
  // back. A change of footer alone leaves the offset as it is.
  const words = useRef<ComponentRef<typeof ScrollView>>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another layer begins at its top
  useEffect(() => words.current?.scrollTo({ y: 0, animated: false }), [layer]);
  const { bottom } = useSafeAreaInsets();
  // The moon stands still while the words change; a low screen needs its room for them.
  const sky = Math.max(0, useReadingWindow().height - LOW_SCREEN) / 3;
  // The inline paddingTop beats the general padding of the content style. The footer stands
  // outside the ScrollView, so it stays in place while the words scroll, and it adds the bottom
  // inset itself because the page takes only the top one.
  return (
    <>
      <ScrollView
        ref={words}
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.content, { paddingTop: sky }]}
      >
        <WaxingMoon share={share} />
        {children}
      </ScrollView>
      <PressedPageContext value={layer}>
        <View style={[styles.footer, { paddingBottom: bottom + Spacing.lg }]}>{footer}</View>
      </PressedPageContext>
    </>
  );
}

/**
 * Neither state goes back: the layer only rises, and an end of "sent" or "later" isn't opened
 * again. Starting over takes a new mount, which the page brings about through the key.
 */
function Reading({ session, onClose }: { session: DreamInterpretSession; onClose: () => void }) {
  const steps = interpretSteps(session);
  const last = steps.length - 1;
  const [at, setAt] = useState(0);
  const [end, setEnd] = useState<"open" | "sent" | "later">("open");
  // With four steps `last` is 3 and the layers before the finale get 0.1, 0.4 and 0.7; the finale
  // passes a plain 1. A single step makes this 0 / 0, but then the finale shows at once and the
  // value goes unused.
  const share = 0.1 + (0.9 * at) / last;
  // The cast counts on interpretSteps giving at least one step; `at` itself never passes `last`.
  const step = steps[at] as InterpretStep;
  if (at < last) {
    // The handler uses the `at` of its own render, so two presses before the next render still
    // move on by one layer.
    const next = <Button label="展开下一层" fullWidth onPress={() => setAt(at + 1)} />;
    return (
      <Frame layer={at} share={share} footer={next}>
        <Thought step={step} />
      </Frame>
    );
  }
  const way = (
    <FinaleButtons session={session} onClose={onClose} onSent={() => setEnd("sent")} onLater={() => setEnd("later")} />
  );
  // While the end is open this picks the archive text too, but the footer doesn't show it then.
  const farewell = end === "sent" ? "Velmo已替你入梦，明早来信回收伏笔。" : "解梦已存档，可在解梦档案查看星图。";
  const bye = (
    <>
      <LiveText style={styles.note}>{farewell}</LiveText>
      <Button label="完成" fullWidth onPress={onClose} />
    </>
  );
  // Only the footer depends on the end, so the last thought and the echo stay readable through the
  // farewell.
  return (
    <Frame layer={at} share={1} footer={end === "open" ? way : bye}>
      <Thought step={step} />
      {session.bottleEcho ? (
        <View style={[paperStyles.box, styles.echo]}>
          <AppText style={paperStyles.label}>漂流瓶回声</AppText>
          <AppText style={paperStyles.text}>{session.bottleEcho}</AppText>
        </View>
      ) : null}
    </Frame>
  );
}

/**
 * A share of 0.06 lies below the 0.1 of the first layer, so the moon has grown once reading
 * begins.
 */
const Waiting = () => (
  <Frame share={0.06}>
    <View style={styles.waiting}>
      <ActivityIndicator color={Colors.brand.primaryLight} />
      <LiveText style={styles.note}>Velmo在翻你的梦史…</LiveText>
    </View>
  </Frame>
);

/** A dream read in layers, one thought a page. */
export default function InterpretationPage({ visible, onClose, session }: PageProps<"dreamInterpretation">) {
  const insets = useSafeAreaInsets();
  const opening = useOpening(visible);
  // The key joins the opening with the session id. When either changes, React mounts a new
  // Reading, which starts at the first layer with an open finale.
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="梦境解译">
      <View style={[styles.page, { paddingTop: insets.top }]}>
        <View style={styles.header}>
          <AppText role="heading" style={styles.title}>
            梦境解译 · 三层拆读
          </AppText>
          <TextLink label="关闭" onPress={onClose} />
        </View>
        {session ? <Reading key={`${opening}${session.id}`} session={session} onClose={onClose} /> : <Waiting />}
      </View>
    </AppModal>
  );
}

/**
 * Where a style adjusts a shared one, the spread comes first: `large` takes screenTitle and then
 * sets its own line height, which the other order could undo. The title may shrink so that the
 * link beside it keeps its room.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.bg.deep },
  header: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: Spacing.md,
    minHeight: 58,
    paddingHorizontal: Spacing.xl,
  },
  title: { ...Typography.styles.secondary, flexShrink: 1, color: Colors.text.secondary },
  content: {
    flexGrow: 1,
    alignItems: "center",
    gap: Spacing.xl,
    padding: Spacing["2xl"],
    ...Layout.column,
  },
  thought: { alignSelf: "stretch", gap: Spacing.lg },
  tag: { ...Typography.styles.secondary, textAlign: "center", color: Ink.accent },
  large: {
    ...Typography.styles.screenTitle,
    lineHeight: 40,
    fontFamily: Typography.fontFamily.brandBold,
    textAlign: "center",
    color: Ink.text,
  },
  long: { fontSize: 21, lineHeight: 35, fontWeight: "600", textAlign: "center", color: Ink.text },
  note: { ...Typography.styles.body, lineHeight: 27, textAlign: "center", color: Ink.soft },
  motif: { alignItems: "center", gap: 4 },
  echo: { alignSelf: "stretch" },
  footer: { gap: Spacing.md, paddingTop: Spacing.md, paddingHorizontal: Spacing["2xl"], ...Layout.column },
  links: {
    flexDirection: "row",
    flexWrap: "wrap",
    justifyContent: "space-around",
    gap: Spacing.xl,
    paddingVertical: Spacing.md,
  },
  waiting: { alignItems: "center", gap: Spacing.md },
});
