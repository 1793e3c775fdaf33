/*
 * Puts the garden's screen together and decides what a touch does. The garden, its plots and the
 * day come from useGardenDay, the changes go through useGardenDeeds, and this component keeps only
 * what is selected, slashed, opened or already read. A running harvest is told by fx, which holds
 * back the plant's look and the day's yield until the dew has landed. Plots, pests, dock and
 * panels get their data from here and report back through callbacks.
 */
import { useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useStored } from "@/core/useStored";
import { inventoryTotal, seedInventory } from "@/features/mind/seeds/bag";
import { openPage, ScreenShownContext, showToast, useLive, useScreenShown } from "@/ui";
import { openedPages, subscribePages } from "@/ui/pages";
import GardenVisit from "../peers/GardenVisit";
import { useVisitProgress } from "../peers/useVisitProgress";
import { GARDEN_DAILY_HARVEST_CAP, GARDEN_PEST_TAP_HINT, GARDEN_PLOT_MAX } from "../rules/constants";
import { formatInboundHelpHint } from "../rules/help";
import { PLANT_STAGE_LABEL } from "../rules/nourish";
import type { PlotLook } from "../rules/plotLooks";
import { emptyPlotCount } from "../rules/plots";
import type { GardenPest } from "../rules/types";
import { earnedOn } from "../store/dreamGarden";
import { inboundHelp } from "../store/inboundHelp";
import { isTonightsRitualDone } from "../tonightsRitual";
import { GardenHowToPanel } from "./atlas/GardenHowToPanel";
import { SleepAtlasPanel } from "./atlas/SleepAtlasPanel";
import { CropBagPanel } from "./bags/CropBagPanel";
import { SeedBagPanel } from "./bags/SeedBagPanel";
import { GardenChip } from "./GardenChip";
import { type DockAction, GardenDock } from "./GardenDock";
import { GardenEnterHint } from "./GardenEnterHint";
import { GardenPestLayer } from "./GardenPestLayer";
import { type GardenPanel, GardenRail } from "./GardenRail";
import { GardenScene, useGardenPulse, useViewSize } from "./GardenScene";
import { GardenTopBar } from "./GardenTopBar";
import { HarvestFlight } from "./HarvestFlight";
import { PlotHotspot } from "./PlotHotspot";
import { useGardenDay } from "./useGardenDay";
import { type HarvestFx, useGardenDeeds } from "./useGardenDeeds";

const PEST_HINT = `${GARDEN_PEST_TAP_HINT} · 只救苗，不占访园次数`;
/** The hint once a pest was tapped. */
const SLASH_HINT = "在怪身上划三刀 · 只救苗，不占访园次数";
/**
 * Both are added to the upper inset. The top bar's button is 44 high, so the hint starts 8 below
 * it, and the rail another 44 lower.
 */
const HINT_TOP = 52;
const RAIL_TOP = 96;

/**
 * Gives a plain boolean, so the store's subscription rerenders the garden when the answer changes
 * and not for every page that opens.
 */
const isUnderRitual = () => openedPages().some(({ name, isOpen }) => isOpen && name === "chapter7");

/** The plant keeps its dew until that has reached the day's yield. */
function beforeHarvest(look: PlotLook, fx: HarvestFx | null): PlotLook {
  // Other plots come back untouched. The refusal is cleared along with the stage because
  // PlotHotspot takes a plant without one for ripe; a blooming plant goes back to "ready", any
  // other to "half".
  const { index, plant } = look;
  if (!plant || !fx || fx.plotIndex !== index || fx.hasLanded) return look;
  return { ...look, stage: plant.vigor === "bloom" ? "ready" : "half", refusal: undefined };
}

interface Props {
  /**
   * Each new value opens the seed bag once more; undefined opens nothing.
   */
  bagWantedAt: number | undefined;
  /**
   * What onDockHeight reported, handed back by the parent. The harvest flight aims by it.
   */
  dockHeight: number;
  onDockHeight: (height: number) => void;
  onClose: () => void;
}

export function GardenView({ bagWantedAt, dockHeight, onDockHeight, onClose }: Props) {
  const insets = useSafeAreaInsets();
  const { size, onLayout } = useViewSize();
  const { garden, today, nourish, isReady, dayLabel, plots } = useGardenDay();
  // While fx is null nothing is harvested. Without earned the deed is under way, with earned the
  // drops fly, and once hasLanded is set the dock shows the new sum instead of yieldBefore.
  const { fx, isBusy, ...deeds } = useGardenDeeds(nourish);
  const seedTotal = useStored(seedInventory, inventoryTotal);
  const scene = useGardenPulse();
  const hint = useStored(inboundHelp, ({ day, helpers }) =>
    day === today ? formatInboundHelpHint(helpers) : undefined,
  );
  // Holds the text and not a flag: the same hint stays away once read, and a changed one shows
  // again.
  const [seenHint, setSeenHint] = useState<string>();
  const [selectedPlot, select] = useState<number | null>(null);
  const [slashPestId, slash] = useState<string>();

  const [bag, setBag] = useState({ wantedAt: bagWantedAt });
  const [panel, setPanel] = useState<GardenPanel | null>(bagWantedAt ? "seeds" : null);
  // Compared during render, so the bag opens before the old panel is painted again. The new value
  // must be stored here, or each render would set state anew. Closing the panel leaves the value
  // as it is, so the bag stays shut until the next wish.
  if (bag.wantedAt !== bagWantedAt) {
    setBag({ wantedAt: bagWantedAt });
    if (bagWantedAt) setPanel("seeds");
  }
  const closePanel = () => setPanel(null);
  const visits = useVisitProgress(panel !== "visit");

  const isShown = useScreenShown();
  // An open panel or the ritual's page counts as covering the garden. The context below then says
  // "not shown", which stops the sparkles on ripe plants.
  const isCovered = useSyncExternalStore(subscribePages, isUnderRitual) || panel !== null;

  const { plants, pests } = garden;
  const freePlots = emptyPlotCount(garden);
  const isRitualDone = useLive(isTonightsRitualDone);
  // Doubles as a flag: undefined tells the dock, the empty plot's hint and the seed bag that no
  // seed can be fetched now.
  const getSeed = isRitualDone ? undefined : () => openPage("chapter7");
  // A pest that went otherwise, with its plant or by a friend's hand, ends the slashing, too.
  const isSlashing = pests.some(({ id }) => id === slashPestId);
  // Presses on plots and pests are dropped while this holds, so a harvest and a slash can't
  // overlap.
  const isAtWork = fx !== null || isSlashing;
  // Once the day's dew is in, nobody is sent for more of it.
  const isDayFull = earnedOn(garden, today) >= GARDEN_DAILY_HARVEST_CAP;
  // Three plants of which one is refused give 2, and 0 once the day's cap is reached.
  const ripe = isDayFull ? 0 : plots.filter(({ plant, refusal }) => plant && !refusal).length;

  // The plot is selected whatever follows. A pest goes before all else, then an empty plot, then a
  // refusal with its reason; only a plant with none of these is harvested.
  function pressPlot(index: number) {
    const look = plots[index];
    if (isAtWork || !isReady || !look) return;
    const { plant, stage, isInfested, refusal } = look;
    select(index);
    if (isInfested) showToast(PEST_HINT);
    else if (!plant) showToast(emptyHint());
    else if (refusal) showToast([plant.seedLabel, PLANT_STAGE_LABEL[stage], refusal].join(" · "));
    else void deeds.harvest(index);
  }
  function emptyHint(): string {
    if (seedTotal > 0 && freePlots > 0) return "空坑 · 点右侧「种子」自动播种";
    return getSeed ? "空坑 · 先去封存瓶结一颗缄口种" : "空坑 · 下一次入夜仪式会再结一颗种子";
  }
  // Also selects the pest's plot, so the chip tells which plant is meant. The stored id makes the
  // pest layer swap the sprite.
  function pressPest({ id, plotIndex }: GardenPest) {
    if (isAtWork) return;
    select(plotIndex);
    slash(id);
    showToast(SLASH_HINT);
  }
  // The id is cleared only after the deed has answered, so presses stay blocked until then. The
  // garden breathes only if the pest is really gone.
  async function smash({ id }: GardenPest) {
    const isGone = await deeds.smash(id);
    slash(undefined);
    if (isGone) scene.breathe();
  }

  // An empty plot can be selected and highlighted, but it gets no chip.
  const chosen = plots.find(({ index, plant }) => index === selectedPlot && plant);
  const chip = chosen?.isInfested
    ? GARDEN_PEST_TAP_HINT
    : [chosen?.plant?.seedLabel, chosen && PLANT_STAGE_LABEL[chosen.stage], fx && !fx.earned && "采露中…"]
        .filter(Boolean)
        .join(" · ");

  // Ripe plants come first. Fetching a seed is offered only with an empty bag, a free plot and the
  // ritual still to do. Otherwise the action has no onPress and the dock shows it resting: with
  // nothing ripe and two seeds in the bag, it says to wait.
  function nextAction(): DockAction {
    if (ripe > 0) return { label: `点亮植株采露 · ${ripe} 株`, onPress: () => showToast("点击挂着发光露珠的植株") };
    const isSeedless = seedTotal === 0 && freePlots > 0;
    return isSeedless && getSeed ? { label: "去封存瓶结种", onPress: getSeed } : { label: "今晚静待生长" };
  }

  return (
    <View onLayout={onLayout} style={styles.screen}>
      <ScreenShownContext value={isShown && !isCovered}>
        <GardenScene size={size} pulse={scene}>
          {plots.map((look) => (
            <PlotHotspot
              key={look.index}
              look={beforeHarvest(look, fx)}
              {...size}
              isSelected={look.index === selectedPlot}
              earned={fx?.plotIndex === look.index ? fx.earned : undefined}
              onPress={pressPlot}
            />
          ))}
          <GardenPestLayer
            pests={pests}
            slashPestId={slashPestId}
            {...size}
            onPress={pressPest}
            onSlashComplete={(pest) => void smash(pest)}
          />
        </GardenScene>
      </ScreenShownContext>
      <GardenTopBar title="深睡花园" onPress={onClose} />
      {hint !== seenHint && hint ? (
        <GardenEnterHint text={hint} top={insets.top + HINT_TOP} onDone={() => setSeenHint(hint)} />
      ) : chosen ? (
        <GardenChip text={chip} top={insets.top + HINT_TOP} />
      ) : null}
      <GardenRail top={insets.top + RAIL_TOP} seedTotal={seedTotal} plantTotal={plants.length} onOpen={setPanel} />
      <GardenDock
        line={[
          `${plants.length}/${GARDEN_PLOT_MAX} 株`,
          dayLabel,
          pests.length > 0 && `${GARDEN_PEST_TAP_HINT} ${pests.length}`,
        ]
          .filter(Boolean)
          .join(" · ")}
        daysYield={fx && !fx.hasLanded ? fx.yieldBefore : earnedOn(garden, today)}
        visit={{ label: `访同学的园 · 今日驱 ${visits.visits}/${visits.max}`, onPress: () => setPanel("visit") }}
        next={nextAction()}
        onLayout={({ nativeEvent }) => onDockHeight(nativeEvent.layout.height)}
      />
      {fx?.earned ? (
        <HarvestFlight key={fx.id} plotIndex={fx.plotIndex} {...size} yieldAt={dockHeight - 14} onDone={deeds.endFx} />
      ) : null}
      <GardenVisit visible={panel === "visit"} onClose={closePanel} />
      <SeedBagPanel
        visible={panel === "seeds"}
        onClose={closePanel}
        emptyPlots={freePlots}
        onPlant={(seedId) => void deeds.sow(seedId, closePanel)}
        onGetSeed={getSeed}
        busy={isBusy}
      />
      <CropBagPanel
        visible={panel === "crops"}
        onClose={closePanel}
        plots={plots}
        onRemove={(plotIndex) => {
          void deeds.remove(plotIndex);
          // Done without waiting for the removal, so the highlight doesn't linger on a cleared
          // plot.
          if (plotIndex === selectedPlot) select(null);
        }}
        busy={isBusy}
      />
      <SleepAtlasPanel visible={panel === "atlas"} onClose={closePanel} />
      <GardenHowToPanel visible={panel === "howTo"} onClose={closePanel} />
    </View>
  );
}

/**
 * The hidden overflow cuts off the garden's edges when a breath scales it to 1.012.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, overflow: "hidden", backgroundColor: "#0A0E1C" },
});
