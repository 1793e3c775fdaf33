/*
 * Lists the members of a squad by what they gave, folded to a preview until the user asks for all.
 * The rows are shown in the order they come in and with the rank they carry; nothing is sorted or
 * counted here. A press on a row hands the whole entry back to the caller.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { previewLeaderboard } from "@/features/play/social/squad/squadRules";
import type { SquadLeaderboardEntry } from "@/features/play/social/squad/types";
import { AppText, Button, Colors, h5Styles, Pressable, Radius, Spacing, Typography, UserAvatar } from "@/ui";
import { faceOf } from "./member";

/**
 * Used only to decide whether an unfolded list can be folded again; how many rows the folded one
 * shows is up to previewLeaderboard, and the two have to agree.
 */
const PREVIEW = 15;

/**
 * The user's own row has a tinted ground and says 我 instead of the alias.
 */
function Member({ row, onOpen }: { row: SquadLeaderboardEntry; onOpen: () => void }) {
  const { rank, alias, gender, isMe, contributionCount, estimatedSe } = row;
  const { avatarEmoji, avatarUri } = faceOf(row);
  return (
    <Pressable
      role="button"
      onPress={onOpen}
      style={({ pressed }) => [styles.row, isMe && styles.mine, pressed && h5Styles.pressed]}
    >
      <AppText style={styles.rank}>{`#${rank}`}</AppText>
      <UserAvatar size={36} avatar={avatarEmoji} avatarUri={avatarUri} gender={gender} />
      <AppText numberOfLines={1} style={styles.name}>
        {isMe ? "我" : alias}
      </AppText>
      <View>
        <AppText style={styles.count}>{`${contributionCount} 次`}</AppText>
        <AppText style={styles.share}>{`${estimatedSe} SE`}</AppText>
      </View>
    </Pressable>
  );
}

interface Props {
  rows: readonly SquadLeaderboardEntry[];
  onOpen: (row: SquadLeaderboardEntry) => void;
}

/** Who has given how much. It begins folded at each opening of the sheet. */
export function Leaderboard({ rows, onOpen }: Props) {
  // Kept in this component, so it lasts until the list is unmounted.
  const [isWhole, setWhole] = useState(false);
  const shown = isWhole ? rows : previewLeaderboard(rows);
  // Folded, there is a button if the preview left somebody out. Unfolded, 40 rows can be folded
  // again, but if the list has shrunk to 15 or fewer the button goes, as folding would change
  // nothing.
  const canTurn = isWhole ? rows.length > PREVIEW : shown.length < rows.length;
  return (
    <>
      <View style={styles.list}>
        {shown.map((row) => (
          <Member key={row.id} row={row} onOpen={() => onOpen(row)} />
        ))}
      </View>
      {canTurn ? (
        <Button
          label={isWhole ? "收起名单" : `展开全部 ${rows.length} 人`}
          variant="ghost"
          onPress={() => setWhole(!isWhole)}
        />
      ) : null}
    </>
  );
}

const { secondary, rowTitle, caption } = Typography.styles;
/**
 * The list reaches out on both sides by as much as each row is padded, so the texts line up with
 * the rest of the sheet while the tint of a row extends beyond them. Tabular figures keep ranks of
 * equal length equally wide.
 */
const styles = StyleSheet.create({
  list: { gap: 2, marginHorizontal: -Spacing.sm },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    minHeight: 56,
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.input,
  },
  mine: { backgroundColor: Colors.brand.primaryGlow },
  rank: { ...secondary, minWidth: 28, fontVariant: ["tabular-nums"], color: Colors.text.muted },
  name: { ...rowTitle, flex: 1, color: Colors.text.primary },
  count: { ...secondary, textAlign: "right", color: Colors.text.primary },
  share: { ...caption, textAlign: "right", color: Colors.text.muted },
});
