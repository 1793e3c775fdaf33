/*
 * Puts up to two questions to the reader: whether a detail that Velmo made up may stay, and which
 * of two ways she takes next. A question that the letter doesn't carry renders nothing. Each
 * answer is a deed of its own, but the two buttons of a question lock together as soon as either
 * deed is no longer open, so a tap can't be followed by its opposite. The answer to the first
 * question is read from the letter, not from the deed.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Pressable, Spacing, Typography } from "@/ui";
import { handleFabricationChoice, handleStandinBranch } from "../controller/deeds";
import { Ink, paperStyles } from "./paper";
import type { StandinLetter } from "./types";
import { useDeed } from "./useDeed";

interface ChoiceProps {
  label: string;
  /** Set while another way is being taken. */
  isLocked: boolean;
  onPress: () => void;
}

/**
 * One flag does three things: it stops the press, tells screen readers, and dims the button for
 * the eye.
 */
const Choice = ({ label, isLocked, onPress }: ChoiceProps) => (
  <Pressable
    role="button"
    aria-label={label}
    aria-disabled={isLocked}
    disabled={isLocked}
    onPress={onPress}
    style={({ pressed }) => [styles.choice, (pressed || isLocked) && styles.dim]}
  >
    <AppText style={styles.choiceText}>{label}</AppText>
  </Pressable>
);

/** She wrote something that nobody told her: the user says whether it stays. */
function Fabrication({ letter: { reportId, fabrication } }: { letter: StandinLetter }) {
  // Both deeds are set up before the early returns, since hooks may not depend on what the letter
  // holds.
  const [yes, accept] = useDeed(() => handleFabricationChoice(reportId, true));
  const [no, reject] = useDeed(() => handleFabricationChoice(reportId, false));
  if (!fabrication) return null;
  // Only undefined means unanswered. False is an answer as well, so a plain truth check would ask
  // again after a refusal.
  if (fabrication.accepted !== undefined) {
    const outcome = fabrication.accepted ? "已纳入你的夜游连续剧" : "Velmo记住了：下次不擅自添笔";
    return <AppText style={paperStyles.note}>{outcome}</AppText>;
  }
  const isLocked = yes !== "open" || no !== "open";
  return (
    <View style={paperStyles.box}>
      <AppText style={[paperStyles.label, { color: Ink.amber }]}>Velmo多记了一笔</AppText>
      <AppText style={[paperStyles.text, styles.detail]}>{fabrication.detail}</AppText>
      <View style={styles.pair}>
        <Choice label="纳入连续剧" isLocked={isLocked} onPress={accept} />
        <Choice label="下次别加" isLocked={isLocked} onPress={reject} />
      </View>
    </View>
  );
}

function Branches({ letter: { missionId, branchChoices } }: { letter: StandinLetter }) {
  // Answers null: both ways are open again once Velmo has left, or could not. She herself says what can't be.
  const take = async (way: "a" | "b") => {
    // Awaited, so that the deed stays busy until the departure is settled and a failure reaches
    // useDeed instead of getting lost here.
    if (missionId) await handleStandinBranch(missionId, way);
    return null;
  };
  const [a, takeA] = useDeed(() => take("a"));
  const [b, takeB] = useDeed(() => take("b"));
  // The choices alone are not enough: without a mission id, a tap would have nothing to send.
  if (!branchChoices || !missionId) return null;
  const isLocked = a !== "open" || b !== "open";
  return (
    <View style={styles.branches}>
      <AppText style={paperStyles.label}>今夜分叉 · Velmo问你选哪条路</AppText>
      <Choice label={`A · ${branchChoices.a}`} isLocked={isLocked} onPress={takeA} />
      <Choice label={`B · ${branchChoices.b}`} isLocked={isLocked} onPress={takeB} />
    </View>
  );
}

/** What the letter asks. */
export const LetterChoices = ({ letter }: { letter: StandinLetter }) => (
  <>
    <Fabrication letter={letter} />
    <Branches letter={letter} />
  </>
);

const styles = StyleSheet.create({
  detail: { fontSize: 15, lineHeight: 25 },
  pair: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  branches: { gap: Spacing.sm },
  choice: {
    flexGrow: 1,
    justifyContent: "center",
    minHeight: 46,
    paddingVertical: 10,
    paddingHorizontal: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: "rgba(188,196,255,0.28)",
    backgroundColor: "rgba(108,123,255,0.13)",
  },
  choiceText: { ...Typography.styles.secondary, lineHeight: 22, color: Ink.accent },
  dim: { opacity: 0.55 },
});
