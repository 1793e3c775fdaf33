import { View } from "react-native";
import { useStored } from "@/core/useStored";
import { countStoredMemories } from "@/features/mind/memory/memoryOperations";
import { memories } from "@/features/mind/memory/memoryStore";
import { H5HubRow, H5SectionHeader, PageFrame, settingsStyles } from "@/ui";
import { Brain, Sparkles } from "@/ui/lineIcons";

interface Props {
  onBack: () => void;
  onOpenMemory: () => void;
  onOpenUserContext: () => void;
}

// TODO(nightSchool): how classmates are presented, once the night school has an entry
export function VelmoSettingsScreen({ onBack, onOpenMemory, onOpenUserContext }: Props) {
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
    </PageFrame>
  );
}
