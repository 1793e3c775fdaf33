import { useStored } from "@/core/useStored";
import { getPerson } from "@/features/user/account/insightScope";
import { type PageProps, showToast } from "@/ui";
import { markQuestionnaireSkipped, saveSleepPersona, sleepPersona } from "./personaStore";
import { saveUserProfile, userProfile } from "./profileStore";
import SleepPersonaQuestionnaire from "./SleepPersonaQuestionnaire";
import type { SleepPersona } from "./types";

const NOT_SAVED = "没有保存成功，请再试一次";

/** Answers whether the answers are kept. Nothing is kept, nor said, for an account that is gone. */
async function complete(answers: SleepPersona): Promise<boolean> {
  const owner = getPerson();
  const isOver = () => owner !== getPerson();
  try {
    await saveSleepPersona(answers);
    if (isOver()) return false;
    const { nickname, sleepType, gender } = answers;
    await saveUserProfile({ ...userProfile.get(), nickname, sleepType, gender });
    if (isOver()) return false;
  } catch {
    showToast(NOT_SAVED);
    return false;
  }
  showToast("Velmo记住你了");
  return true;
}

/** Who the user is, asked at the first entry and until it is answered. */
export default function QuestionnairePage({ visible, onClose }: PageProps<"questionnaire">) {
  const persona = useStored(sleepPersona);
  return (
    <SleepPersonaQuestionnaire
      visible={visible}
      initial={persona}
      onClose={onClose}
      onSkip={() => {
        onClose();
        markQuestionnaireSkipped().catch(() => showToast(NOT_SAVED));
      }}
      onComplete={complete}
    />
  );
}
