/*
 * Lists the garden's plots as a grid and lets the user clear one after a question. A press stores
 * two things: the chosen index, which marks the cell and opens the question, and the look of that
 * plot, which fills its text. Answering clears the index alone, so the text holds while the popup
 * goes. The removal itself is the caller's, who gets the plot's index.
 */
import { useState } from "react";
import { AppSheet } from "@/ui";
import { plotPlantArt } from "../../art/plantArt";
import { PLANT_STAGE_LABEL } from "../../rules/nourish";
import type { PlotLook } from "../../rules/plotLooks";
import { BagActionPopup } from "./BagActionPopup";
import { BagCell, BagGrid } from "./BagGrid";

interface Props {
  visible: boolean;
  onClose: () => void;
  plots: readonly PlotLook[];
  onRemove: (plotIndex: number) => void;
  busy: boolean;
}

/**
 * A plot without a plant passes no seed id, so the lookup has to cope with undefined.
 */
const artOf = ({ stage, plant }: PlotLook) => plotPlantArt(stage, plant?.seedId);

/** The seven plots; a plant that is chosen can make room for another. */
export function CropBagPanel({ visible, onClose, plots, onRemove, busy }: Props) {
  // Null means no choice, since 0 is the first plot; a test for truth would miss it.
  const [selectedPlot, select] = useState<number | null>(null);
  /** The plant that the question is about; it stays there while the question fades. */
  const [asked, ask] = useState<PlotLook>();
  // Drops the choice as well, or the question would be open again the next time the sheet is
  // shown.
  const close = () => {
    select(null);
    onClose();
  };
  return (
    <AppSheet
      visible={visible}
      onClose={close}
      title="我的作物"
      subtitle="七格对应园坑 · 缩略图跟随生长态"
      maxHeight="70%"
    >
      <BagGrid>
        {plots.map((look) => {
          const { index, plant, stage } = look;
          // Indexes count from 0 and labels from 1, so index 2 reads as plot 3. Without a handler
          // the cell cannot be chosen.
          if (!plant) return <BagCell key={index} isEmpty name={`坑 ${index + 1}`} note="—" />;
          return (
            <BagCell
              key={index}
              art={artOf(look)}
              name={plant.seedLabel}
              note={PLANT_STAGE_LABEL[stage]}
              isSelected={index === selectedPlot}
              onPress={() => {
                select(index);
                ask(look);
              }}
            />
          );
        })}
      </BagGrid>
      {asked?.plant ? (
        <BagActionPopup
          visible={selectedPlot !== null}
          art={artOf(asked)}
          title={`移除「${asked.plant.seedLabel}」`}
          subtitle={`第 ${asked.index + 1} 坑 · ${PLANT_STAGE_LABEL[asked.stage]} · 移除后腾出坑位`}
          confirmLabel="移除"
          confirmTone="danger"
          confirmDisabled={busy}
          onCancel={() => select(null)}
          onConfirm={() => {
            select(null);
            // Reads the stored look, not the selection that was cleared just before.
            onRemove(asked.index);
          }}
        />
      ) : null}
    </AppSheet>
  );
}
