import { useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { hearNote } from "@/core/noteEar";
import { alert } from "@/platform/alert";
import {
  AppModal,
  AppSwitch,
  AppText,
  AppTextInput,
  Button,
  Colors,
  EmptyState,
  H5SectionHeader,
  h5Styles,
  LiveText,
  PageFrame,
  type PageListHandle,
  Spacing,
  Typography,
} from "@/ui";
import { addMemory, clearAllMemories, deleteMemory, setMemoryAiEligible, updateMemoryText } from "../memoryOperations";
import { captureMemoryScope, isMemoryScopeCurrent } from "../memoryScope";
import { memoryIdentity } from "../memoryStore";
import type { MemoryEntry } from "../types";
import { MemoryCard } from "./MemoryCard";
import { type ShownMemory, useMemoryPage } from "./useMemoryPage";

const MAX_LENGTH = 120;

/** The dialog may outlive the account that it speaks of: it then does nothing. */
function confirm(title: string, message: string, action: string, onConfirm: () => void): void {
  const scope = captureMemoryScope();
  alert(title, message, [
    { text: "取消", style: "cancel" },
    { text: action, style: "destructive", onPress: () => isMemoryScopeCurrent(scope) && onConfirm() },
  ]);
}

function syncStatus(isCloudOn: boolean, isSyncPending: boolean): string {
  if (!isCloudOn) return "云端同步已关闭。可在隐私设置中开启。";
  return isSyncPending ? "本机已保存，有更改待云端确认。" : "云端同步已开启，登录后可同步至其他设备。";
}

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** Everything that Velmo remembers, in the user's hands. */
export default function VelmoMemoryScreen({ visible, onClose }: Props) {
  const page = useMemoryPage(visible);
  const { isReady, memories, error, attempt } = page;
  const [input, setInput] = useState("");
  const [editedId, setEditedId] = useState<string>();
  const listRef = useRef<PageListHandle>(null);
  const text = input.trim();
  const pending = memories.filter(({ memory }) => memory.pending);
  const lasting = memories.filter(({ memory }) => !memory.pending);

  function stopEditing() {
    setEditedId(undefined);
    setInput("");
  }

  async function save() {
    if (!text || hearNote(text)) return;
    const isSaved = await attempt(() =>
      editedId ? updateMemoryText(editedId, text) : addMemory({ text, kind: "fact", source: "user", salience: 0.8 }),
    );
    if (isSaved) stopEditing();
  }

  function edit({ id, text: current }: MemoryEntry) {
    setEditedId(id);
    setInput(current);
    listRef.current?.scrollToOffset({ offset: 0, animated: true });
  }

  async function remove(id: string) {
    if ((await attempt(() => deleteMemory(id))) && id === editedId) stopEditing();
  }

  async function clear() {
    if ((await attempt(() => clearAllMemories({ keepPending: true }))) && editedId) stopEditing();
  }

  const card = (shown: ShownMemory) => {
    const { memory } = shown;
    return (
      <MemoryCard
        key={memory.id}
        {...shown}
        onEdit={() => edit(memory)}
        onDelete={() =>
          confirm(
            "删除记忆",
            "将停止用这条记忆及早于本次操作的聊天内容做后续参考。历史聊天仍可查看。",
            "删除",
            () => void remove(memory.id),
          )
        }
        onSwitch={(isOn) => void attempt(() => setMemoryAiEligible(memoryIdentity(memory), isOn))}
      />
    );
  };

  const rows = [
    pending.length > 0 && <H5SectionHeader title={`待交付便签 · ${pending.length}`} />,
    pending.map(card),
    memories.length > 0 && <H5SectionHeader title={`长期记忆 · ${lasting.length}`} />,
    lasting.map(card),
    lasting.length > 0 && (
      <Button
        label="清空长期记忆"
        variant="ghost"
        style={styles.clear}
        onPress={() =>
          confirm(
            "清空长期记忆",
            `将删除 ${lasting.length} 条长期记忆，并停止使用此前的聊天内容做后续参考。历史聊天和待交付便签仍可查看。`,
            "清空",
            () => void clear(),
          )
        }
      />
    ),
    pending.length > 0 && !lasting.length && (
      <AppText style={h5Styles.hubCaption}>便签在睡醒交付后也会留在这里</AppText>
    ),
  ];

  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="Velmo记得">
      <PageFrame eyebrow="Velmo与数据" title="Velmo记得" onBack={onClose} rows={rows} listRef={listRef}>
        <View style={styles.page}>
          <View>
            <AppText style={h5Styles.longLead}>这些是Velmo记住的事</AppText>
            <AppText style={h5Styles.hubCaption}>删除的记忆会停止用于后续对话和建议。历史聊天仍可查看。</AppText>
          </View>
          <View>
            <View style={styles.row}>
              <AppText style={[h5Styles.hubTitle, styles.grow]}>从对话自动记住偏好</AppText>
              <AppSwitch
                label="从对话自动记住偏好"
                value={isReady && page.isAutomatic}
                disabled={!isReady}
                onChange={page.switchAutomatic}
              />
            </View>
            {isReady ? (
              <AppText style={h5Styles.hubCaption}>{syncStatus(page.isCloudOn, page.isSyncPending)}</AppText>
            ) : null}
          </View>
          {error ? <LiveText style={styles.error}>{error}</LiveText> : null}
          {editedId ? (
            <View style={styles.row}>
              <AppText style={[h5Styles.hubTitle, styles.grow]}>正在编辑记忆</AppText>
              <Button label="取消编辑" variant="ghost" size="sm" onPress={stopEditing} />
            </View>
          ) : null}
          <View style={styles.row}>
            <AppTextInput
              aria-label="记忆内容"
              value={input}
              onChangeText={setInput}
              onSubmitEditing={save}
              placeholder={editedId ? "输入新的记忆内容" : "手动添加一条记忆…"}
              // What was told in the chat may be longer: phones would cut off its end as soon as it stands here.
              maxLength={Math.max(MAX_LENGTH, input.length)}
              multiline
              blurOnSubmit
              style={[h5Styles.field, styles.grow, editedId !== undefined && styles.longInput]}
            />
            <Button label={editedId ? "保存" : "添加"} size="sm" disabled={!text} onPress={save} />
          </View>
        </View>
        {isReady && !memories.length ? (
          <View style={styles.empty}>
            <EmptyState icon="note" title="还没有记忆" subtitle="试试对Velmo说：记住，我睡前喜欢听雨声" />
          </View>
        ) : null}
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  page: { gap: Spacing.xl },
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  grow: { flex: 1 },
  error: { ...Typography.styles.secondary, color: Colors.semantic.error },
  /** A whole memory in view while it is edited. */
  longInput: { minHeight: 116 },
  empty: { marginTop: Spacing.xl },
  clear: { marginVertical: Spacing.lg },
});
