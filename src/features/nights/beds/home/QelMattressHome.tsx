import ibPicture from "@assets/beds/qel-ib-mattress.png";
import iswbPicture from "@assets/beds/qel-iswb-mattress.png";
import { StyleSheet, View } from "react-native";
import { ScreenCard, Spacing } from "@/ui";
import type { QelNumbers } from "../qel/viewFields";
import { BedPicture, CHIP_HEIGHT } from "./BedPicture";
import { BedTabs } from "./BedTabs";
import { describeMattress } from "./mattressReadings";
import { TonightCard } from "./TonightCard";
import type { BedHomeProps } from "./types";
import { useTonightVitals } from "./useTonightVitals";
import { dash, firstNum, pickRates, presenceWord, rateText, trueNumbers } from "./vitalValues";
import { layoutChipTops } from "./zoneMarkers";

interface Props extends BedHomeProps {
  /** The adapter id. */
  kind: string;
  /** The selected airbag, "1" to "8". */
  ibZone?: string;
}

/** The figures below the curve. */
function cellsOf(isIb: boolean, numbers: QelNumbers, movement: string): [string, string][] {
  const { snoreL, snoreR, sleepSnoreL, sleepSnoreR, motor0, motor2 } = numbers;
  return [
    ["左打鼾", presenceWord(snoreL ?? sleepSnoreL)],
    ["右打鼾", presenceWord(snoreR ?? sleepSnoreR)],
    isIb ? ["床头", `左 ${dash(motor0)} · 右 ${dash(motor2)}`] : ["体动", movement],
  ];
}

/** Who lies where on the mattress, and what it is doing. */
export function QelMattressHome(props: Props) {
  const { kind, inBed, ibZone = "1", sleepAt, tab, onTab, online = false, connecting, stale, firmware } = props;
  const isIb = kind === "qel-ib";
  const numbers = trueNumbers(props.numbers, online);
  const { heartL, heartR, breathL, breathR } = numbers;
  const rates = pickRates({
    live: [firstNum(heartL, heartR), firstNum(breathL, breathR)],
    report: [firstNum(numbers.sleepHeartL, numbers.sleepHeartR), firstNum(numbers.sleepBreathL, numbers.sleepBreathR)],
    online,
    inBed,
  });
  const samples = useTonightVitals(rates.isLive ? rates.heart : undefined, rates.isLive ? rates.breath : undefined);
  const { tabs, markers, chips, focus, rings } = describeMattress(kind, { numbers, inBed, tab, ibZone });
  const movement = presenceWord(firstNum(numbers.movingL, numbers.movingR));
  return (
    <View style={styles.home}>
      <BedPicture
        {...{ online, connecting, stale, firmware, markers, chips, focus, rings }}
        picture={isIb ? ibPicture : iswbPicture}
        name={isIb ? "智能床垫" : "智能撑腰床垫"}
        shape={{ aspectRatio: 0.75 }}
        topsOf={(height) => layoutChipTops(height > 0 ? markers : [], height, { chipH: CHIP_HEIGHT })}
      />
      <BedTabs tabs={tabs} selected={tab} onSelect={onTab} />
      {tab === "lastnight" ? null : (
        <TonightCard
          {...{ rates, online, sleepAt, samples }}
          detail={isIb ? `左 ${rateText(heartL)} · 右 ${rateText(heartR)}` : `体动 ${movement}`}
          cells={tab === "more" ? [] : cellsOf(isIb, numbers, movement)}
        />
      )}
      {props.children && tab !== "lastnight" ? <ScreenCard>{props.children}</ScreenCard> : props.children}
    </View>
  );
}

const styles = StyleSheet.create({ home: { gap: Spacing.lg } });
