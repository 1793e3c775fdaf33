import picture from "@assets/beds/qel-ip-pillow.png";
import { StyleSheet, View } from "react-native";
import { Spacing } from "@/ui";
import type { QelNumbers } from "../qel/viewFields";
import { BedPicture, CHIP_HEIGHT } from "./BedPicture";
import { BedTabs } from "./BedTabs";
import { PILLOW_MARKERS, PILLOW_TABS, pillowChips, pillowChipTops, pillowFocus, pillowWork } from "./pillowReadings";
import { TonightCard } from "./TonightCard";
import type { BedHomeProps } from "./types";
import { useTonightVitals } from "./useTonightVitals";
import { dash, pickRates, presenceWord, trueNumbers } from "./vitalValues";

const HEIGHT = 236;
/** The height of a reading without its note. */
const LOW_CHIP_HEIGHT = 50;

interface Props extends BedHomeProps {
  /** What the night's report tells. */
  sleep: QelNumbers;
}

/** Who lies on the pillow, and what it is doing. */
export function QelIpPillowHome(props: Props) {
  const { inBed, sleep, sleepAt, tab, onTab, online = false, connecting, stale, firmware, children } = props;
  const numbers = trueNumbers(props.numbers, online);
  const rates = pickRates({
    live: [numbers.heart, numbers.breathing],
    report: [sleep.sleepHeart, sleep.sleepBreath],
    online,
    inBed,
  });
  const samples = useTonightVitals(rates.isLive ? rates.heart : undefined, rates.isLive ? rates.breath : undefined);
  const work = pillowWork(numbers);
  const focus = pillowFocus(tab, numbers, inBed);
  const [, left, right, heat] = PILLOW_MARKERS;
  const isSleepTab = tab === "sleep";
  const snoring = (count: number | undefined) => presenceWord(count && Math.max(0, count));
  return (
    <View style={styles.home}>
      <BedPicture
        {...{ online, connecting, stale, firmware, focus, picture }}
        name="智能枕"
        shape={{ height: HEIGHT }}
        markers={PILLOW_MARKERS}
        chips={pillowChips(numbers, inBed)}
        rings={[
          { ...left!, active: work.left || isSleepTab },
          { ...right!, active: work.right || isSleepTab || tab === "snore" },
          { ...heat!, active: work.heat || tab === "heat" },
        ]}
        topsOf={(height) => pillowChipTops(height, (id) => (id === focus ? CHIP_HEIGHT : LOW_CHIP_HEIGHT))}
      />
      <BedTabs tabs={PILLOW_TABS} selected={tab} onSelect={onTab} />
      {tab === "lastnight" ? null : (
        <TonightCard
          {...{ rates, online, sleepAt, samples }}
          detail={`体动 ${presenceWord(sleep.moving)}`}
          cells={
            tab === "more"
              ? []
              : [
                  ["打鼾", snoring(sleep.sleepSnoreCount)],
                  ["止鼾干预", snoring(sleep.sleepSnoreKill)],
                  ["鼾声分贝", dash(sleep.sleepDb)],
                ]
          }
        />
      )}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ home: { gap: Spacing.md } });
