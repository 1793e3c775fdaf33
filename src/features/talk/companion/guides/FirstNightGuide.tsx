/*
 * Asks a new user how to begin the first night, stores the answer, and supplies a hint about the
 * next morning. In `FirstNightGuide` each way out of the sheet, closing included, goes through
 * `choose`, which saves first and calls `onChosen` only after the save succeeded.
 * `useFirstNightHint` works apart from the sheet: its caller has to run the returned function to
 * start the hint. The two share the list of evening phases, but no state.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { standinMissions } from "@/features/mind/dreams/proxy/standinStore";
import type { CircadianPhase } from "@/features/mind/velmo/persona/circadian";
import { getTonightDate } from "@/features/nights/sleep/lastNight";
import { useChatMessages } from "@/features/talk/chat/model/chatStore";
import { isToolAvailable } from "@/features/talk/creativeTools/creativeTools";
import { AppSheet, AppText, Button, Colors, getLineIcon, Pressable, Radius, Spacing, Typography, useLive } from "@/ui";
import { type FirstNightPath, firstNight, saveFirstNightChoice } from "../circadian/firstNight";

/**
 * `toolId` decides whether a choice is offered and is what `onChosen` receives, while `path` is
 * what gets stored. `label` is the button's accessible name and may differ from the visible
 * `title`. `as const` keeps each `path` a literal, as `choose` requires.
 */
const CHOICES = [
  {
    path: "story",
    toolId: "bedtime_story",
    label: "听Velmo出丑",
    title: "Velmo还没睡着",
    caption: "她又有一个办法。大概会失败。",
  },
  {
    path: "standin",
    toolId: "dream_standin",
    label: "派我去梦里",
    title: "派我去梦里",
    caption: "填愿望，明早拆信听我说梦",
  },
] as const;
/**
 * Both the sheet and the hint are held back outside these phases.
 */
const EVENING: readonly CircadianPhase[] = ["active", "guarding", "standing_watch"];

export const FIRST_NIGHT_HINT = "明早 5–7 点回来记梦";
const LETTER_HINT = "明早 5–7 点回来拆信 / 记梦";

/** The hint, from the choice on until the morning that it speaks of; of a letter only where one will come. */
export function useFirstNightHint(phase: CircadianPhase): [hint: string | null, begin: () => void] {
  const tonight = useLive(getTonightDate);
  // Undefined until the hint is begun, so it equals no date and no hint shows. This is component
  // state: a remount forgets it, and the hint with it.
  const [night, setNight] = useState<string>();
  // One mission that is dispatched or generating is enough to promise a letter; with other
  // statuses alone, the hint speaks only of noting dreams.
  const isLetterDue = useStored(standinMissions, (missions) =>
    missions.some(({ status }) => status === "dispatched" || status === "generating"),
  );
  const hint = isLetterDue ? LETTER_HINT : FIRST_NIGHT_HINT;
  // The hint ends by itself once the live date moves on: begun on 8 June at 21:00, it shows that
  // evening and is null on 9 June at 20:00. Outside the evening phases it is only hidden, and it
  // returns if the phase does so within the same night.
  return [night === tonight && EVENING.includes(phase) ? hint : null, () => setNight(tonight)];
}

interface Props {
  isActive: boolean;
  phase: CircadianPhase;
  /** The choice is stored; a path other than "skip" goes on with its tool. */
  onChosen: (toolId?: string) => void;
}

/** Two ways into a new user's first night. Asks only once, and only who has not talked with Velmo yet. */
export function FirstNightGuide({ isActive, phase, onChosen }: Props) {
  // A skip is stored like the other paths, so it also counts as an answer and ends the asking.
  const chosen = useStored(firstNight);
  // Only messages of the user or of a tool count as talk; a line with another role does not keep
  // the sheet away.
  const hasTalked = useChatMessages().some(({ role }) => role === "user" || role === "tool");
  const [isChoosing, setChoosing] = useState(false);
  const choices = CHOICES.filter(({ toolId }) => isToolAvailable(toolId));
  const isWanted = isActive && !chosen && !hasTalked && EVENING.includes(phase);

  // The sheet hides while the save runs, so a second press cannot store another path. If the save
  // fails, `onChosen` is not called and the sheet comes back as long as its conditions still hold.
  // The rejection is turned into false because the callers discard the promise with `void` and
  // would not handle it.
  async function choose(path: FirstNightPath, toolId?: string) {
    setChoosing(true);
    const isStored = await saveFirstNightChoice(path).then(
      () => true,
      () => false,
    );
    setChoosing(false);
    if (isStored) onChosen(toolId);
  }

  // Stands after the hooks, which have to run on every render. Without an available tool even the
  // skip button is not shown, and nothing is stored, so the question can still come once a tool is
  // available.
  if (!choices.length) return null;
  return (
    <AppSheet
      visible={isWanted && !isChoosing}
      title="今晚，怎么开始？"
      onClose={() => void choose("skip")}
      contentStyle={styles.sheet}
    >
      <AppText style={styles.intro}>选一条路，我陪你入睡；明早 5–7 点记得回来看。</AppText>
      {choices.map(({ path, toolId, label, title, caption }) => {
        const Icon = getLineIcon(toolId);
        return (
          <Pressable
            key={path}
            role="button"
            aria-label={label}
            onPress={() => void choose(path, toolId)}
            style={({ pressed }) => [styles.choice, pressed && styles.pressed]}
          >
            <View style={styles.badge}>
              <Icon size={24} color={Colors.brand.primaryLight} strokeWidth={1.7} />
            </View>
            <View style={styles.texts}>
              <AppText style={styles.title}>{title}</AppText>
              <AppText style={styles.caption}>{caption}</AppText>
            </View>
          </Pressable>
        );
      })}
      <Button label="随便聊聊" variant="ghost" fullWidth onPress={() => void choose("skip")} />
    </AppSheet>
  );
}

const styles = StyleSheet.create({
  sheet: { gap: Spacing.md },
  intro: { ...Typography.styles.secondary, color: Colors.text.secondary },
  choice: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    padding: Spacing.md,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card3,
  },
  pressed: { opacity: 0.8 },
  badge: {
    width: 48,
    height: 48,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: Radius.input,
    backgroundColor: Colors.brand.primaryGlow,
  },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...Typography.styles.rowTitle, fontWeight: "600", color: Colors.text.primary },
  caption: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
