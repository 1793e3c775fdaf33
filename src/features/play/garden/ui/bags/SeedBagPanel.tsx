/*
 * Shows the stored seeds as a grid padded with empty cells, and asks before one is sown. A press
 * sets the selected id, which opens the question, and the asked id, which supplies its picture,
 * name and count. Confirming hands the seed's id to the caller; no plot is chosen here. With an
 * empty bag the subtitle says where seeds come from, and a button leads there if the caller offers
 * a way.
 */
import { useState } from "react";
import { useStored } from "@/core/useStored";
import { inventoryEntries, inventoryTotal, seedInventory } from "@/features/mind/seeds/bag";
import { resolveSeedMeta } from "@/features/mind/seeds/catalogue";
import { AppSheet, Button, Spacing } from "@/ui";
import { seedHeroArt, seedThumbArt } from "../../art/plantArt";
import { BagActionPopup } from "./BagActionPopup";
import { BagCell, BagGrid, COLUMNS } from "./BagGrid";

const FEWEST_CELLS = 30;

interface Props {
  visible: boolean;
  onClose: () => void;
  /** Free plots of the garden. */
  emptyPlots: number;
  /**
   * Gets the kind of seed alone; taking it from the stock and finding a plot are up to the caller.
   */
  onPlant: (seedId: string) => void;
  /** Where seeds are won, as long as there is one to win tonight. */
  onGetSeed?: (() => void) | undefined;
  busy: boolean;
}

/** The user's seeds; one that is chosen can be sown. */
export function SeedBagPanel({ visible, onClose, emptyPlots, onPlant, onGetSeed, busy }: Props) {
  const inventory = useStored(seedInventory);
  const [selectedId, select] = useState<string | null>(null);
  /** The seed that the question is about; it stays there while the question fades. */
  const [askedId, setAskedId] = useState("");
  const entries = inventoryEntries(inventory);
  const total = inventoryTotal(inventory);
  // Fills whole rows once the seeds outgrow the minimum: 10 kinds give 30 cells, 33 kinds give 36.
  // It is never below the number of kinds, so the count of empty cells cannot turn negative.
  const cells = Math.max(FEWEST_CELLS, Math.ceil(entries.length / COLUMNS) * COLUMNS);
  // Read from the live inventory and not kept from the press, so the question shows the current
  // stock and its button locks at 0.
  const count = inventory[askedId] ?? 0;
  // Shown as the subtitle while the total is 0; the wording depends on whether there is a way to
  // win a seed now.
  const none = onGetSeed ? "道具包空着 · 先去封存瓶结种" : "道具包空着 · 下一次入夜仪式会再结一颗";

  function close() {
    select(null);
    onClose();
  }
  return (
    <AppSheet
      visible={visible}
      onClose={close}
      title="我的种子"
      subtitle={total ? `道具包 · ${total} 颗 · 空坑 ${emptyPlots}` : none}
      maxHeight="78%"
      contentStyle={{ gap: Spacing.md }}
    >
      {total === 0 && onGetSeed ? (
        <Button
          label="去封存瓶结种"
          onPress={() => {
            // Closes first, so the selection is cleared and the caller told before it is asked to
            // go elsewhere.
            close();
            onGetSeed();
          }}
          fullWidth
        />
      ) : null}
      <BagGrid>
        {entries.map(({ seedId, count }) => (
          <BagCell
            key={seedId}
            art={seedThumbArt(seedId)}
            name={resolveSeedMeta(seedId).name}
            count={count}
            isSelected={seedId === selectedId}
            onPress={() => {
              select(seedId);
              // Stays set after the answer, unlike the selection, so the fading question keeps its
              // name and picture.
              setAskedId(seedId);
            }}
          />
        ))}
        {Array.from({ length: cells - entries.length }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: one is like the other
          <BagCell key={index} isEmpty />
        ))}
      </BagGrid>
      <BagActionPopup
        visible={selectedId !== null}
        art={seedHeroArt(askedId)}
        title={`播种「${resolveSeedMeta(askedId).name}」`}
        subtitle={emptyPlots > 0 ? `将自动种入下一空坑 · 库存 ${count}` : "花园已满，先到「我的作物」清坑"}
        confirmLabel="播种"
        confirmDisabled={busy || emptyPlots <= 0 || count <= 0}
        onCancel={() => select(null)}
        onConfirm={() => {
          // Clearing the selection closes the question at once, without waiting for the sowing to
          // finish.
          select(null);
          onPlant(askedId);
        }}
      />
    </AppSheet>
  );
}
