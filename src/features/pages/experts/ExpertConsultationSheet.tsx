/*
 * Lets the user choose an expert, write a question, pick a time, consent and send, with earlier
 * requests and their replies above the form. The useConsultation hook holds the form's state, and
 * the controls here hand taps and text back to its setters. The stored profile and persona give
 * the sleep type, which goes into that hook and also decides whether the first expert is marked as
 * the best match. Plan mode and the sync setting change what the user is told about the data an
 * expert will see.
 */
import { StyleSheet, View } from "react-native";
import { twoDigits } from "@/core/time";
import { useStored } from "@/core/useStored";
import { privacyConsent } from "@/features/user/consent/consentStore";
import { currentPlanMode } from "@/features/user/planMode/planMode";
import { chosenSleepType, sleepPersona } from "@/features/user/profile/personaStore";
import { userProfile } from "@/features/user/profile/profileStore";
import {
  AppSheet,
  AppText,
  AppTextInput,
  BusyRow,
  Button,
  Colors,
  H5ChipGroup,
  H5SectionHeader,
  h5Styles,
  LiveText,
  openPage,
  type PageProps,
  Pressable,
  Radius,
  Spacing,
  TextLink,
  Typography,
  useLive,
} from "@/ui";
import { CircleCheck, Circle as EmptyCircle } from "@/ui/lineIcons";
import { ExpertAvatar } from "./ExpertAvatar";
import { countHits, requestsToShow } from "./expertRecords";
import type { Expert, ExpertConsultation } from "./types";
import { MOST_QUESTION, useConsultation } from "./useConsultation";

/**
 * The value is what the form stores, while the label is merely shown. "as const" keeps the values
 * as literal types, so a mistyped one doesn't compile where those literals are expected.
 */
const TIMES = [
  { value: "anytime", label: "时间灵活 · 由专家联系确认" },
  { value: "weekday_evening", label: "工作日晚间 19:00–22:00" },
  { value: "weekend_daytime", label: "周末白天 09:00–18:00" },
] as const;
/**
 * Labels are looked up by a request's status, so a new status needs an entry here; without one its
 * card would read "undefined".
 */
const STATUSES = {
  submitted: "已提交",
  accepted: "专家已接单",
  replied: "专家已回复",
  completed: "已完成",
  cancelled: "已取消",
} as const;

/**
 * Shows the device's local time without a year: five past seven on the 7th of March becomes "3月7日
 * 07:05".
 */
function timeText(createdAt: string): string {
  const at = new Date(createdAt);
  // An unreadable date doesn't throw but yields NaN in its parts. The text is then shown as it
  // came, not as "NaN月NaN日".
  if (Number.isNaN(at.getTime())) return createdAt;
  // Pads both parts to two digits, so 7 and 5 become "07:05".
  const clock = [at.getHours(), at.getMinutes()].map(twoDigits).join(":");
  // getMonth counts from 0: March is 2, hence the 1 that is added.
  return `${at.getMonth() + 1}月${at.getDate()}日 ${clock}`;
}

/**
 * One earlier request with its state, question and time. The reply box appears once there is a
 * reply that isn't empty.
 */
function RequestCard({ request }: { request: ExpertConsultation }) {
  // The stand-by name steps in when expertName is undefined; an empty name would be shown as it
  // is.
  const { expertName = "已选专家", status, question, expertReply, createdAt } = request;
  return (
    <View style={styles.card}>
      <AppText style={styles.name}>{`${expertName} · ${STATUSES[status]}`}</AppText>
      <AppText style={styles.quiet}>{question}</AppText>
      {expertReply ? (
        <View style={styles.reply}>
          <AppText style={styles.note}>专家回复</AppText>
          <AppText style={styles.text}>{expertReply}</AppText>
        </View>
      ) : null}
      <AppText style={styles.note}>{timeText(createdAt)}</AppText>
    </View>
  );
}

/**
 * isChosen and isBest are independent of each other: a row may carry both marks, one or none.
 */
interface RowProps {
  expert: Expert;
  isChosen: boolean;
  isBest: boolean;
  onChoose: () => void;
}

/**
 * The details link stands beside the radio and not inside it, so a tap on it opens the expert's
 * page without choosing him. Up to three specialties are listed; with none, a general phrase takes
 * their place.
 */
function ExpertRow({ expert, isChosen, isBest, onChoose }: RowProps) {
  const { name, title, specialties } = expert;
  // A false condition leaves false in the list, which the filter removes. Both marks give "优先匹配 ·
  // 已选择"; none gives an empty text, and the name then stands without a dot.
  const marks = [isBest && "优先匹配", isChosen && "已选择"].filter(Boolean).join(" · ");
  return (
    <View style={[styles.expert, isChosen && styles.chosen]}>
      <Pressable
        role="radio"
        aria-checked={isChosen}
        aria-label={`选择专家${name}，${title}`}
        onPress={onChoose}
        style={styles.expertMain}
      >
        <ExpertAvatar expert={expert} size={48} />
        <View style={styles.texts}>
          <AppText style={styles.name}>{marks ? `${name} · ${marks}` : name}</AppText>
          <AppText style={styles.quiet}>{title}</AppText>
          <AppText style={styles.note}>{specialties.slice(0, 3).join(" · ") || "睡眠改善"}</AppText>
        </View>
      </Pressable>
      <TextLink
        label="详情"
        accessibilityLabel={`${expert.name}详情`}
        onPress={() => openPage("expertDetail", { expert })}
      />
    </View>
  );
}

/** Questions to experts: the answers that have come stand above the form for a new question. */
export default function ExpertConsultationSheet({ visible, onClose }: PageProps<"experts">) {
  // Both stores are subscribed to, so a change in either one works out the sleep type anew while
  // the sheet is open.
  const sleepType = chosenSleepType(useStored(userProfile), useStored(sleepPersona));
  const form = useConsultation(visible, sleepType);
  const { experts, requests, chosen, question, time, hasConsent, isLoading, isSending, error, isSent } = form;
  const isPlanOff = useLive(() => currentPlanMode().level === "off");
  // Needs both the consent to cloud sync and an account: a guest is told that experts see no sleep
  // summary, whatever his setting.
  const isSynced = useStored(privacyConsent).cloudHealthSync && !form.isGuest;
  // The capital letter matters: JSX would take a lowercase name for a built-in element and not for
  // this variable.
  const Box = hasConsent ? CircleCheck : EmptyCircle;
  const consent = "我同意将上述问题和必要的睡眠摘要提供给所选专家，用于本次异步咨询。";
  // Joined to the consent unless the plan is off, so that the user agrees to the plan data in the
  // same tick. Keep both sentences in line with what is sent.
  const plan = "你正在参加 6 周睡眠节律计划，专家也会看到计划进度和当前作息窗口。";
  // The busy row shows while no list is there yet, so a reload leaves the known experts in view. A
  // missing list and an empty one differ: the notice that nobody is available needs an empty one.
  // The mark for the best match goes to the first row and needs at least one hit, so it relies on
  // the order of the list. A row counts as chosen by identity, so chosen must be an object out of
  // this same list. The counter ignores blanks at both ends: " abc " counts as 3.
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="真人专家咨询"
      subtitle="选择专家并异步提交问题；第一版不含实时音视频和自动扣款"
      page={form.outcomes}
      scrollable
      keyboardAvoiding
      maxHeight="94%"
      footer={
        <Button
          label={isSending ? "正在提交…" : "提交异步咨询申请"}
          fullWidth
          disabled={!form.canSend || isSending}
          onPress={() => void form.send()}
        />
      }
    >
      {isSent ? (
        <View style={styles.card}>
          <View style={styles.sent}>
            <CircleCheck size={20} color={Colors.semantic.success} />
            <AppText style={styles.name}>咨询申请已提交</AppText>
          </View>
          <AppText style={styles.quiet}>专家接单或回复后，状态会在这里更新。</AppText>
        </View>
      ) : null}
      {requests.length ? (
        <View style={styles.gap}>
          <H5SectionHeader title="我的咨询" action="刷新咨询状态" onAction={form.reload} />
          {requestsToShow(requests).map((request) => (
            <RequestCard key={request.id} request={request} />
          ))}
        </View>
      ) : null}
      {error ? (
        <View style={styles.card}>
          <LiveText urgent style={styles.text}>
            {error}
          </LiveText>
          <Button label="重新加载" variant="secondary" onPress={form.reload} />
        </View>
      ) : null}
      <View style={styles.gap}>
        <H5SectionHeader title="1. 选择专家" />
        {isLoading && !experts ? <BusyRow text="正在匹配可用专家…" /> : null}
        {experts?.length === 0 ? (
          <AppText style={styles.quiet}>当前暂无可预约专家。专家开放服务后会自动出现在这里，请稍后再来看看。</AppText>
        ) : null}
        {experts?.map((expert, index) => (
          <ExpertRow
            key={expert.remoteId}
            expert={expert}
            isChosen={expert === chosen}
            isBest={index === 0 && countHits(expert, sleepType) > 0}
            onChoose={() => form.setChosenId(expert.remoteId)}
          />
        ))}
      </View>
      <View style={styles.gap}>
        <H5SectionHeader title="2. 描述你想咨询的问题" />
        <AppText style={styles.note}>请勿填写身份证号、详细住址等不必要的敏感信息</AppText>
        <AppTextInput
          aria-label="咨询问题"
          value={question}
          onChangeText={form.setQuestion}
          onBlur={form.hearShort}
          maxLength={MOST_QUESTION}
          multiline
          placeholder="例如：最近三周入睡越来越慢，工作日和周末差异很大，希望获得改善建议。"
          style={[h5Styles.field, styles.question]}
        />
        <AppText style={[styles.note, styles.count]}>{`${question.trim().length}/500，至少 10 字`}</AppText>
      </View>
      <View>
        <H5SectionHeader title="3. 选择期望联系时段" />
        <H5ChipGroup options={TIMES} value={time} onChange={form.setTime} />
      </View>
      {chosen ? <AppText style={[styles.quiet, styles.fee]}>{`${chosen.name} · 费用 ${chosen.price}`}</AppText> : null}
      <Pressable
        role="checkbox"
        aria-checked={hasConsent}
        onPress={() => form.setConsent(!hasConsent)}
        style={styles.consent}
      >
        <Box size={22} color={Colors.brand.primaryLight} />
        <AppText style={[styles.quiet, styles.texts]}>{isPlanOff ? consent : `${consent}${plan}`}</AppText>
      </Pressable>
      {isSynced ? null : <AppText style={styles.note}>你的睡眠记录没有同步到云端，专家看不到睡眠摘要。</AppText>}
      <AppText style={styles.note}>
        本服务不用于急症处理或医疗诊断。如出现紧急身体不适，请及时联系当地医疗机构。
      </AppText>
    </AppSheet>
  );
}

/**
 * An unchosen row already has a transparent border of the same width, so choosing it changes
 * colours without shifting the content. The flex on texts lets long lines wrap beside an avatar or
 * a checkbox.
 */
const styles = StyleSheet.create({
  gap: { gap: Spacing.md },
  card: { gap: Spacing.sm },
  sent: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  name: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  text: { ...Typography.styles.body, color: Colors.text.primary },
  quiet: { ...Typography.styles.secondary, color: Colors.text.secondary },
  fee: { marginTop: Spacing.md },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
  reply: { padding: Spacing.md, borderRadius: Radius.input, backgroundColor: Colors.semantic.successGlow },
  expert: {
    flexDirection: "row",
    alignItems: "center",
    paddingHorizontal: Spacing.md,
    borderWidth: 1,
    borderColor: "transparent",
    borderRadius: Radius.card,
  },
  chosen: { borderColor: Colors.brand.primary, backgroundColor: Colors.brand.primaryGlow },
  expertMain: { flex: 1, flexDirection: "row", alignItems: "center", gap: Spacing.md, paddingVertical: Spacing.md },
  texts: { flex: 1, gap: 2 },
  question: {
    minHeight: 114,
    textAlignVertical: "top",
  },
  count: { textAlign: "right" },
  consent: { flexDirection: "row", alignItems: "flex-start", gap: Spacing.md, minHeight: 48, marginTop: Spacing.lg },
});
