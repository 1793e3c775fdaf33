/*
 * Lists the dreams that were interpreted, one card for each session, with a button below that
 * leads to a new one. Without sessions an empty state takes the place of the list, and its action
 * calls the same onOpenInterpret.
 */
import { StyleSheet, View } from "react-native";
import type { DreamInterpretSession } from "@/features/mind/dreams/interpret/types";
import { AppText, Button, Colors, EmptyState, H5SectionHeader, h5Styles, Spacing } from "@/ui";
import { DrawnText } from "@/ui/DrawnText";
import { archiveStyles } from "./archiveStyles";

/**
 * Sessions past the twelfth are not drawn; the list is cut as it comes, without sorting, so the
 * caller decides which ones lead.
 */
const SHOWN = 12;

/**
 * The first motif serves as the card's title, and "梦" when the session has no imagery. The dream
 * and its emotion are cut to two lines each, which keeps the cards about equally tall.
 */
const SessionCard = ({ session }: { session: DreamInterpretSession }) => (
  <View accessible style={styles.session}>
    <View style={styles.row}>
      <AppText style={archiveStyles.note}>{new Date(session.createdAt).toLocaleDateString("zh-CN")}</AppText>
      <DrawnText style={archiveStyles.note}>{session.dreamWeatherLabel}</DrawnText>
    </View>
    <AppText style={h5Styles.cardTitle}>{session.imageryLayers[0]?.motif ?? "梦"}</AppText>
    <AppText numberOfLines={2} style={archiveStyles.text}>
      {session.dreamText}
    </AppText>
    <AppText numberOfLines={2} style={archiveStyles.note}>
      {session.emotionLayer}
    </AppText>
    {session.dispatched ? <AppText style={styles.sent}>已派遣验证</AppText> : null}
  </View>
);

/**
 * Nothing is changed or stored from here: the sessions are read, and the way onward is left to the
 * caller.
 */
interface Props {
  sessions: readonly DreamInterpretSession[];
  onOpenInterpret: () => void;
}

/** The dreams that Velmo has read, and the way to the next. */
export function InterpretNotes({ sessions, onOpenInterpret }: Props) {
  return (
    <View>
      <H5SectionHeader title="解梦手记" />
      {sessions.length ? (
        <View style={styles.list}>
          {sessions.slice(0, SHOWN).map((session) => (
            <SessionCard key={session.id} session={session} />
          ))}
          <Button label="去解一个新梦" fullWidth onPress={onOpenInterpret} />
        </View>
      ) : (
        <EmptyState
          icon="dream_interpret"
          title="还没有解梦记录"
          subtitle="去Velmo聊天里用「解梦」写下第一个梦吧"
          actionLabel="去解梦"
          onAction={onOpenInterpret}
        />
      )}
    </View>
  );
}

/**
 * The sent style flattens the shared note style into a plain object before spreading it; its own
 * colour comes after the spread, so that it wins.
 */
const styles = StyleSheet.create({
  list: { gap: Spacing["2xl"] },
  session: { gap: Spacing.xs },
  row: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", gap: Spacing.sm },
  sent: { ...StyleSheet.flatten(archiveStyles.note), color: Colors.brand.primaryLight },
});
