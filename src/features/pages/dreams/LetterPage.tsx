/*
 * Finds the stored report with the id the page was opened with and shows it as a letter, or a
 * notice when the store holds none.
 */
import { useStored } from "@/core/useStored";
import { standinReports } from "@/features/mind/dreams/proxy/standinStore";
import { LetterView } from "@/features/talk/dreams/cards/LetterView";
import { toLetter } from "@/features/talk/dreams/cards/read";
import { EmptyState, type PageProps } from "@/ui";
import { DreamPage } from "./DreamPage";
import { useOpening } from "./useOpening";

/** A letter at any hour, whether she is awake or not. */
export default function LetterPage({ visible, onClose, reportId }: PageProps<"dreamLetter">) {
  // Used as a key, so a new value mounts LetterView afresh and drops its state.
  const opening = useOpening(visible);
  const report = useStored(standinReports, (letters) => letters.find(({ id }) => id === reportId));
  return (
    <DreamPage visible={visible} onClose={onClose} title="梦境来信">
      {report ? (
        <LetterView key={opening} isPage letter={toLetter(report)} />
      ) : (
        <EmptyState icon="dream_standin" title="这封信不在了" subtitle="夜游记录里只留最近的五十封。" />
      )}
    </DreamPage>
  );
}
