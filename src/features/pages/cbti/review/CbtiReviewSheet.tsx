/*
 * Shows what the settlements of a chosen round decided, with the newest round chosen first.
 * `Review` holds the choice and gives `Cycle` the round as its key, so each round starts with its
 * own state. `useHistory` fetches the settlements from the server; until they arrive, the present
 * round shows those in the shared state and an earlier one shows none. A failed fetch leaves what
 * was already there on the screen.
 */
import { useEffect, useState } from "react";
import { View } from "react-native";
import { fetchCbtiCycleSettlements } from "@/features/mind/cbti/api/cycleSettlements";
import { fmtMinutes, hasNightFacts, settlementText } from "@/features/mind/cbti/copy/builders";
import { summarizeNightFacts } from "@/features/mind/cbti/store/nightFacts";
import type { CbtiNightFact, CbtiPlan, CbtiSettlement } from "@/features/mind/cbti/types";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { AppSheet, AppText, Button, type PageProps, Spacing } from "@/ui";
import { CbtiLabel, CbtiLead, CbtiNotice, CbtiParagraph, ChoiceChips } from "../form/formControls";
import { cbtiFormStyles } from "../form/formStyles";
import { useOpening } from "../useOpening";
import { usePlanScope } from "../usePlanScope";

/**
 * Limits the choice of rounds, not the settlements within one.
 */
const SHOWN_CYCLES = 20;

interface History {
  /** The plan and round for which the history was fetched. */
  key: string;
  /**
   * Null until a fetch has succeeded; an empty array is an answer and means the round has no
   * settlements.
   */
  settlements: CbtiSettlement[] | null;
  hasFailed: boolean;
}

interface CycleProps {
  plan: CbtiPlan;
  cycle: number;
  isCurrent: boolean;
  visible: boolean;
}

/** One round's settlements as the server keeps them; what was fetched stays while it is asked again. */
function useHistory({ plan, cycle, isCurrent, visible }: CycleProps) {
  // Marks to which plan and round the fetched settlements belong, so that those of another are not
  // shown.
  const key = `${usePlanScope()}:${cycle}`;
  const [attempt, setAttempt] = useState(0);
  // Begins as true, so that the first render does not say that nothing was settled before anyone
  // has asked.
  const [isLoading, setLoading] = useState(true);
  const [history, setHistory] = useState<History>({ key, settlements: null, hasFailed: false });
  const { planId } = plan;
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked again at each attempt
  useEffect(() => {
    // A hidden sheet asks nothing; `visible` is among the dependencies, so showing it starts the
    // fetch.
    if (!visible) return;
    let isOver = false;
    setLoading(true);
    // Both outcomes end here. The held history is passed on only under the same key; otherwise the
    // change starts from an empty one, so a failure cannot keep another round's settlements.
    const end = (change: (held: History) => History) => {
      if (isOver) return;
      setHistory((held) => change(held.key === key ? held : { key, settlements: null, hasFailed: false }));
      setLoading(false);
    };
    // Only the present round is asked for with its plan's id. Success replaces what was held,
    // failure merely marks it.
    fetchCbtiCycleSettlements(cycle, isCurrent ? planId : undefined).then(
      (settlements) => end(() => ({ key, settlements, hasFailed: false })),
      () => end((held) => ({ ...held, hasFailed: true })),
    );
    return () => {
      // An answer that arrives after a new request or after unmounting is ignored, so an older one
      // cannot overwrite a newer.
      isOver = true;
    };
  }, [key, cycle, isCurrent, planId, attempt, visible]);
  // The state still holds the old key in the first render after a change, before the effect has
  // run; it is treated as empty at once.
  const { settlements, hasFailed } = history.key === key ? history : { settlements: null, hasFailed: false };
  return {
    settlements,
    hasFailed: hasFailed && !isLoading,
    isLoading,
    // Changes nothing but the counter, which is a dependency of the effect and so makes it fetch
    // again.
    refresh: () => setAttempt((count) => count + 1),
  };
}

function Summary({ facts }: { facts: CbtiNightFact[] }) {
  // `se` is a fraction: 0.853 is shown as 85%. If one of the three averages is null, the muted
  // sentence takes the place of the figures.
  const { validNights, avgTibMin, avgTstMin, se } = summarizeNightFacts(facts);
  return (
    <View>
      <CbtiLabel>{`当前已有 ${validNights} 晚有效记录`}</CbtiLabel>
      {avgTibMin !== null && avgTstMin !== null && se !== null ? (
        <CbtiParagraph>
          {`平均在床 ${fmtMinutes(avgTibMin)}，睡着 ${fmtMinutes(avgTstMin)}。睡眠效率 ${Math.round(se * 100)}%。`}
        </CbtiParagraph>
      ) : (
        <CbtiParagraph muted>有效记录不足，暂不生成睡眠指标结论。</CbtiParagraph>
      )}
    </View>
  );
}

interface EntryProps {
  settlement: CbtiSettlement;
  plan: CbtiPlan;
  isLatest: boolean;
}

function Entry({ settlement, plan, isLatest }: EntryProps) {
  const { kind, planDay, inputSnapshot } = settlement;
  const nights = inputSnapshot?.nights ?? [];
  // A night without an exclusion was included. Without a snapshot the list is empty, and the line
  // with the counts is not drawn.
  const included = nights.filter(({ exclusion }) => !exclusion).length;
  // The newest decision is set as the lead, the earlier ones as plain paragraphs.
  const Text = isLatest ? CbtiLead : CbtiParagraph;
  return (
    <View>
      <CbtiLabel>{kind === "initial" ? "基线回顾" : `第 ${planDay} 天的周回顾`}</CbtiLabel>
      <Text>{settlementText(settlement, plan)}</Text>
      {inputSnapshot ? (
        <AppText style={cbtiFormStyles.hint}>
          {`${inputSnapshot.windowStart} 至 ${inputSnapshot.windowEnd} · ${included}/${nights.length} 晚纳入`}
        </AppText>
      ) : null}
    </View>
  );
}

function Cycle(props: CycleProps) {
  const { plan, isCurrent } = props;
  const { nightFacts, settlements: stored } = useCbtiState();
  const { settlements, hasFailed, isLoading, refresh } = useHistory(props);
  // Fetched settlements win, even an empty list. The stored ones belong to the present round, so
  // an earlier round must not borrow them.
  const shown = settlements ?? (isCurrent ? stored : []);
  // Taken from the plan days, so the order of the list does not matter. An empty list gives
  // -Infinity, which no entry is compared with.
  const latest = Math.max(...shown.map(({ planDay }) => planDay));
  return (
    <>
      {isCurrent && hasNightFacts(plan) ? <Summary facts={nightFacts} /> : null}
      {isLoading ? <CbtiParagraph muted>正在读取结算历史。</CbtiParagraph> : null}
      {hasFailed ? <CbtiNotice>暂时无法刷新历史，当前轮已有结果会保留显示。</CbtiNotice> : null}
      {shown.map((settlement) => (
        <Entry
          key={`${settlement.kind}:${settlement.planDay}`}
          settlement={settlement}
          plan={plan}
          isLatest={settlement.planDay === latest}
        />
      ))}
      {shown.length || isLoading || hasFailed ? null : <CbtiParagraph muted>这一轮还没有生成结算回顾。</CbtiParagraph>}
      <CbtiParagraph muted>
        较早的有效记录可能不在当前本机缓存中；历史以保存的结算快照为准。当前入口尚不包含其他已退出计划。
      </CbtiParagraph>
      <Button label="刷新结算历史" variant="secondary" loading={isLoading} onPress={refresh} />
    </>
  );
}

function Review({ visible, onClose }: PageProps<"cbtiReview">) {
  const plan = useCbtiState(({ current }) => current?.plan ?? null);
  const latest = plan?.cycleId ?? 1;
  // Null means that nothing was picked: the sheet then follows the newest round even if the plan
  // moves on to another while it is open.
  const [chosen, setCycle] = useState<number | null>(null);
  const cycle = chosen ?? latest;
  const isCurrent = cycle === latest;
  // The status speaks of the present round, so an earlier one keeps the ordinary title even when
  // the plan is over.
  const isOver = isCurrent && (plan?.status === "completed" || plan?.status === "maintenance");
  // Newest first: round 3 gives 3, 2, 1, and round 25 gives 25 down to 6. A single round needs no
  // choice, and the chips are left out.
  const cycles = Array.from({ length: Math.min(latest, SHOWN_CYCLES) }, (_, ago) => latest - ago);
  return (
    <AppSheet visible={visible} onClose={onClose} title={isOver ? "本轮结项回顾" : "计划回顾"}>
      <View style={{ gap: Spacing.md }}>
        {plan ? (
          <>
            {cycles.length > 1 ? (
              <ChoiceChips
                options={cycles.map((value) => ({ value, label: `第 ${value} 轮` }))}
                value={cycle}
                onChange={setCycle}
              />
            ) : null}
            <CbtiParagraph muted>
              这里保留本计划各轮的结算结果。晚到的记录会让那一周重新结算，这里显示最新的一次。
            </CbtiParagraph>
            <Cycle key={cycle} plan={plan} cycle={cycle} isCurrent={isCurrent} visible={visible} />
          </>
        ) : (
          <CbtiParagraph>当前没有可查看的计划。</CbtiParagraph>
        )}
      </View>
    </AppSheet>
  );
}

/** What each week's settlement decided, round by round. Each opening begins with the present round. */
export default function CbtiReviewSheet(props: PageProps<"cbtiReview">) {
  const scope = usePlanScope();
  // The plan scope is part of the opening, and a changed key mounts `Review` anew, which forgets
  // the chosen round.
  const opening = useOpening(props.visible ? `${scope}` : "");
  return <Review key={opening} {...props} />;
}
