/*
 * Shows what recurs in the user's dreams and the interpretations made so far. The page reads the
 * diary and the interpretation store, and hands the same filtered diary to the echo, the map and
 * the motif below it. The map sets the selected id, which the page holds because the motif reads
 * it too.
 */
import { useState, useSyncExternalStore } from "react";
import { View } from "react-native";
import { localClock } from "@/core/time";
import { useStored } from "@/core/useStored";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { getDreamMap, ownDreams } from "@/features/mind/dreams/diary/echo";
import { IMAGE_NAMES } from "@/features/mind/dreams/diary/motifs";
import type { DreamEntry } from "@/features/mind/dreams/diary/types";
import { dreamInterprets } from "@/features/mind/dreams/interpret/interpretStore";
import { toTool } from "@/features/talk/intents/toTool";
import { AppModal, AppText, h5Styles, PageFrame, type PageProps } from "@/ui";
import { archiveStyles } from "./archiveStyles";
import { DreamEcho } from "./DreamEcho";
import { DreamMapView } from "./DreamMapView";
import { InterpretNotes } from "./InterpretNotes";

/**
 * Looks the motif up in a map built from the current diary, so it shows nothing when the id has no
 * node there.
 */
function Motif({ diary, id }: { diary: readonly DreamEntry[]; id: string }) {
  const motif = getDreamMap(diary).find((node) => node.id === id);
  if (!motif) return null;
  // Takes the first two related motifs in the order the map gives them; one without a display name
  // appears under its key.
  const companions = motif.relatedTo.slice(0, 2).map((key) => IMAGE_NAMES[key] ?? key);
  return (
    <View style={archiveStyles.section}>
      <AppText style={h5Styles.cardTitle}>{motif.name}</AppText>
      <AppText style={archiveStyles.text}>
        {`出现 ${motif.count} 次${companions.length ? ` · 常与 ${companions.join("、")} 同现` : ""}`}
      </AppText>
    </View>
  );
}

/**
 * Gives a string on purpose: useSyncExternalStore compares snapshots by value here, so the same
 * day causes no new render, whereas a fresh object at each call would render without end.
 */
const getToday = () => localClock().date;

/** What the user's dreams have in common, and those that Velmo has read. */
export default function DreamArchiveScreen({ visible, onClose }: PageProps<"dreamArchive">) {
  const diary = ownDreams(useStored(dreamDiary));
  const { sessions, totalInterprets, unlockedMotifs } = useStored(dreamInterprets);
  // The date is read anew at each opening.
  const today = useSyncExternalStore(dreamDiary.subscribe, getToday, getToday);
  const [selected, setSelected] = useState("");
  const openInterpret = toTool("dream_interpret");
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="解梦档案">
      <PageFrame eyebrow="DREAM ARCHIVE" title="解梦档案" onBack={onClose} close>
        <AppText style={[archiveStyles.text, archiveStyles.section]}>
          {`Velmo帮你看懂梦；若还没看懂，她替你进梦再看一眼。 已解读 ${totalInterprets} 次 · 认清 ${Object.keys(unlockedMotifs).length} 个个人意象`}
        </AppText>
        <DreamEcho diary={diary} today={today} />
        <DreamMapView diary={diary} selected={selected} onSelect={setSelected} />
        <Motif diary={diary} id={selected} />
        <InterpretNotes
          sessions={sessions}
          onOpenInterpret={() => {
            // This page closes before the tool is started, so the two don't stand over each other.
            onClose();
            openInterpret();
          }}
        />
      </PageFrame>
    </AppModal>
  );
}
