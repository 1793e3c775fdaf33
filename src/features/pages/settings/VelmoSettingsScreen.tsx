/*
 * Shows the memory and user-knowledge entries, and, when the night school is built in, how
 * classmates are presented. The memory count follows the store, and both entries only call back to
 * the parent, which does the navigation. The classmate rows keep their own state and are a
 * separate component, so their stored mode is loaded only when they are rendered.
 */
import { useEffect, useState } from "react";
import { View } from "react-native";
import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import { useStored } from "@/core/useStored";
import { countStoredMemories } from "@/features/mind/memory/memoryOperations";
import { memories } from "@/features/mind/memory/memoryStore";
import {
  type ClassmatePresenceMode,
  loadClassmatePresenceMode,
  presenceModeLabel,
  setClassmatePresenceMode,
} from "@/features/play/nightSchool/store/presence";
import { alert } from "@/platform/alert";
import { H5HubRow, H5SectionHeader, PageFrame, settingsStyles } from "@/ui";
import { BookOpen, Brain, Sparkles, UsersRound } from "@/ui/lineIcons";

interface Props {
  onBack: () => void;
  onOpenMemory: () => void;
  onOpenUserContext: () => void;
}

/**
 * The order is the order in which presses step through the modes.
 */
const MODES: readonly ClassmatePresenceMode[] = ["auto", "squad", "simulated", "api"];

/** How the user meets his classmates. */
function ClassmateRows() {
  const [mode, setMode] = useState<ClassmatePresenceMode>("auto");
  // Shows "auto" until the stored mode arrives. The void makes the effect return nothing, since
  // React would take a returned promise for a cleanup function.
  useEffect(() => void loadClassmatePresenceMode().then(setMode), []);
  function cyclePresenceMode() {
    // Wraps around: from "api" at index 3 the next index is 4 % 4 = 0, "auto". A mode missing from
    // the list has index -1 and also leads to "auto".
    const next = MODES[(MODES.indexOf(mode) + 1) % MODES.length] ?? "auto";
    // The row changes at once, and the save below is not waited for.
    setMode(next);
    void setClassmatePresenceMode(next);
    alert("同班同学模式", `已切换为：${presenceModeLabel(next)}`);
  }
  return (
    <>
      <H5SectionHeader title="Velmo夜校" />
      <View style={settingsStyles.stack}>
        <H5HubRow
          Icon={UsersRound}
          title="同班同学呈现"
          caption={`当前：${presenceModeLabel(mode)} · 点按切换`}
          onPress={cyclePresenceMode}
        />
        <H5HubRow
          Icon={BookOpen}
          title="匿名陪读"
          caption="同学数据采用匿名聚合；预言区间仅供趣味参考，不构成医疗建议。"
        />
      </View>
    </>
  );
}

export function VelmoSettingsScreen({ onBack, onOpenMemory, onOpenUserContext }: Props) {
  // The selector reduces the store to a number, which is all this page shows.
  const memoryCount = useStored(memories, countStoredMemories);
  return (
    <PageFrame eyebrow="Velmo与数据" title="Velmo与记忆" onBack={onBack}>
      <H5SectionHeader title="陪伴记忆" />
      <View style={settingsStyles.stack}>
        <H5HubRow
          Icon={Brain}
          title="Velmo记得"
          caption={`${memoryCount} 条长期记忆 · 管理来源与使用状态`}
          onPress={onOpenMemory}
        />
        <H5HubRow
          Icon={Sparkles}
          title="Velmo对我的了解"
          caption="睡眠规律、偏好与 AI 判断依据"
          onPress={onOpenUserContext}
        />
      </View>
      {NIGHT_SCHOOL_ENTRY_ENABLED ? <ClassmateRows /> : null}
    </PageFrame>
  );
}
