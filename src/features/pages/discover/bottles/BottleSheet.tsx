/*
 * Draws the dream bottle sheet, one page for each phase. useBottle owns the phase, the draft and
 * the result; Page picks the content and actionsFor the footer buttons from that same phase, and
 * the buttons call back into the hook, which moves the phase on. A new phase therefore needs a
 * branch in both functions and a place in PHASES. The words being written come from the dreamWords
 * store, which is read here only to tell whether they are blank.
 */
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import {
  AppSheet,
  AppText,
  Button,
  type ButtonProps,
  Colors,
  getIcon,
  LiveText,
  Spacing,
  Typography,
  useReadingWindow,
  useScreenShown,
} from "@/ui";
import { PrivateNote } from "@/ui/PrivateNote";
import { dreamWords } from "./dreamWords";
import { Poem } from "./Poem";
import { ResultPage } from "./ResultPage";
import { refreshBottleEchoes } from "./refreshEchoes";
import { Sea } from "./Sea";
import { type BottleStart, PHASES, useBottle } from "./useBottle";
import { WritePage } from "./WritePage";

function Home() {
  const Bottle = getIcon("dream_bottle");
  return (
    <Sea>
      <View>
        <Bottle size={72} color={Colors.brand.primaryLight} strokeWidth={1.1} />
      </View>
      <AppText style={styles.text}>写下你的梦，AI 会改写成三行诗匿名投递；也可以从星海里捞一个陌生人的梦。</AppText>
      <PrivateNote text="匿名投递" />
    </Sea>
  );
}

const Waiting = ({ text }: { text: string }) => (
  <Sea>
    <ActivityIndicator size="large" animating={useScreenShown()} color={Colors.brand.primaryLight} />
    <LiveText style={styles.text}>{text}</LiveText>
  </Sea>
);

/**
 * Derived from the hook, so a change in what it returns shows up as a type error in the functions
 * below.
 */
type Sheet = ReturnType<typeof useBottle>;

function Page({ bottle }: { bottle: Sheet }) {
  const { phase, draft } = bottle.page;
  if (phase === "write") return <WritePage />;
  // One phase covers two waits: without a draft the poem is still being made, with one it is being
  // sent off.
  if (phase === "throwing") return <Waiting text={draft ? "正在投递到星海…" : "AI 正在改写成三行诗…"} />;
  if (phase === "picking") return <Waiting text="在星海里捞瓶子…" />;
  if (phase === "result") return <ResultPage bottle={bottle} />;
  // No phase is tested from here on. Whatever remains shows Home without a draft and the poem with
  // one, so the home phase must hold no draft.
  if (!draft) return <Home />;
  return (
    <>
      <AppText style={styles.note}>改写成诗完成，确认后再投递</AppText>
      <Sea>
        <Poem bottle={draft} />
      </Sea>
      <AppText style={styles.note}>确认后，这首诗将匿名漂向星海，供陌生人拾取。</AppText>
    </>
  );
}

type Action = Pick<ButtonProps, "label" | "onPress" | "variant" | "disabled">;

/**
 * The label also serves as the React key in the footer, so no two actions of one phase may share
 * it.
 */
function actionsFor({ page, isReplying, ...bottle }: Sheet, isBlank: boolean): Action[] {
  const back: Action = { label: "返回", variant: "ghost", onPress: bottle.back };
  // Wrapped so that the press event isn't passed on as an argument and the promise is dropped on
  // purpose.
  const pick = () => void bottle.pick();
  switch (page.phase) {
    case "home":
      return [
        { label: "捞瓶子", variant: "secondary", onPress: pick },
        { label: "写梦投瓶", onPress: bottle.goWrite },
      ];
    case "write":
      return [back, { label: "改写成诗", disabled: isBlank, onPress: () => void bottle.rewrite() }];
    case "preview":
      return [
        { label: "返回修改", variant: "ghost", onPress: bottle.goWrite },
        { label: "确认投递", onPress: () => void bottle.confirm() },
      ];
    case "result":
      // Without a bottle in the result only the way back is offered. While a reply is being sent
      // the next pick is blocked, so the bottle being answered stays in place.
      return page.bottle ? [back, { label: "再捞一个", disabled: isReplying, onPress: pick }] : [back];
    default:
      // Throwing and picking land here. No actions means no footer at all, so nothing in it can be
      // pressed during a wait.
      return [];
  }
}

interface Props {
  visible: boolean;
  startAction?: BottleStart;
  /** The sheet begins anew at each opening, and with another number. */
  startKey?: number;
  onRequireLogin: () => void;
  onClose: () => void;
}

/** A dream is written, becomes a poem and drifts; or a stranger's is fished and answered. One thought a page. */
export function BottleSheet({ visible, startAction = "home", startKey = 0, onRequireLogin, onClose }: Props) {
  const bottle = useBottle({ visible, startAction, startKey, onRequireLogin });
  // Spaces and line breaks alone count as blank and keep the rewrite button disabled.
  const isBlank = useStored(dreamWords, ({ text }) => !text.trim());
  // Gives every page at least 60% of this height, 480 of 800, so the sheet doesn't jump between
  // short and long pages.
  const { height } = useReadingWindow();
  const actions = actionsFor(bottle, isBlank);
  // Serves the cross alone; other ways of closing call onClose without a refresh. The sheet closes
  // first and doesn't wait for the echoes.
  function leave() {
    onClose();
    void refreshBottleEchoes();
  }
  // The page number is the phase's place in PHASES, so reordering that list changes the numbers
  // given to the sheet.
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      onCross={leave}
      title="梦境漂流瓶"
      page={PHASES.indexOf(bottle.page.phase)}
      keyboardAvoiding
      contentStyle={[styles.page, { minHeight: height * 0.6 }]}
      footer={
        actions.length ? (
          <View style={styles.actions}>
            {actions.map((action) => (
              <Button key={action.label} {...action} style={styles.action} />
            ))}
          </View>
        ) : undefined
      }
    >
      <Page bottle={bottle} />
    </AppSheet>
  );
}

const styles = StyleSheet.create({
  page: { gap: Spacing.md },
  text: { ...Typography.styles.body, lineHeight: 28, textAlign: "center", color: Colors.text.primary },
  note: { ...Typography.styles.secondary, textAlign: "center", color: Colors.text.muted },
  actions: { flexDirection: "row", gap: Spacing.sm },
  action: { flex: 1 },
});
