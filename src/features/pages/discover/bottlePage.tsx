/*
 * Presents BottleSheet as a page, with a start key taken from useOpening.
 */
import { useOpening } from "@/features/pages/dreams/useOpening";
import { openPage, type PageProps } from "@/ui";
import { BottleSheet } from "./bottles/BottleSheet";

/** A dream for strangers, or one of theirs. */
export default function BottlePage({ visible, onClose, startAction }: PageProps<"dreamBottle">) {
  return (
    <BottleSheet
      visible={visible}
      onClose={onClose}
      startAction={startAction}
      startKey={useOpening(visible)}
      onRequireLogin={() => {
        // The sheet closes first, so that it doesn't lie open together with the settings.
        onClose();
        openPage("settings");
      }}
    />
  );
}
