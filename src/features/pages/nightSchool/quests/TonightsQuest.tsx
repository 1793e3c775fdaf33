/*
 * Shows the evening's quest under a header, with the classmate taken from the night school state.
 * Finishing goes through useFinish, which also supplies the completing flag and the floater drawn
 * last. An evening without a quest leaves the header and the floater, so the page can still be
 * closed.
 */
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { CHAPTER7_FULL_NAME } from "@/features/play/garden/rules/constants";
import { nightSchoolState } from "@/features/play/nightSchool/store/state";
import { EveningHeader } from "../EveningHeader";
import type { Evening } from "../useEvening";
import { useFinish } from "../useFinish";
import { DreamQuestScreen } from "./DreamQuestScreen";

interface Props {
  evening: Evening;
  onClose: () => void;
}

export function TonightsQuest({ evening, onClose }: Props) {
  // An empty alias or avatar is handed on below as undefined, so the quest screen sees it as not
  // given.
  const { alias, avatar } = useStored(nightSchoolState, ({ classmate }) => classmate);
  const { finish, completing, floater } = useFinish(evening, onClose);
  return (
    <View style={styles.quest}>
      <EveningHeader host="导游 · Velmo" title={CHAPTER7_FULL_NAME} hint="约 3–5 分钟" onClose={onClose} />
      {evening.quest ? (
        <DreamQuestScreen
          quest={evening.quest}
          classmateName={alias || undefined}
          classmateAvatar={avatar || undefined}
          completing={completing}
          onFinish={() => void finish()}
        />
      ) : null}
      {floater}
    </View>
  );
}

const styles = StyleSheet.create({ quest: { flex: 1 } });
