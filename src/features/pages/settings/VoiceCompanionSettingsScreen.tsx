/*
 * Lets the user pick the voice for reading aloud, try it out, and pick the style of the chat.
 * Voice and style are read from their stores, so the cards describe what is in force rather than a
 * local draft. The preview hook supplies the running preview, the engine it used and a hint, and
 * that hint decides whether the button for cloud consent is offered. Giving consent refreshes the
 * hint, and the user then starts a new preview himself.
 */
import { type ReactNode, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { COMPANION_CHAT_STYLE_OPTIONS } from "@/features/mind/velmo/persona/chatStyles";
import type { ChatStyleMode } from "@/features/mind/velmo/persona/chatStyleTypes";
import { getVoiceStyle, VOICE_STYLES } from "@/features/sound/voice/speak/voiceStyles";
import { voicePrefs } from "@/features/sound/voice/voicePrefs";
import { companionChatStyleMode, saveCompanionChatStyleMode } from "@/features/talk/chat/routing/styleModeStore";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseCloudNeuralTts } from "@/features/user/consent/gates";
import PrivacyConsentSheet from "@/features/user/consent/PrivacyConsentSheet";
import {
  AppText,
  BusyRow,
  Button,
  Colors,
  H5ChipGroup,
  H5SectionHeader,
  h5Styles,
  LiveText,
  PageFrame,
  Spacing,
  showToast,
  Typography,
} from "@/ui";
import type { KitIcon } from "@/ui/h5";
import { MessageCircle, MoonStar, Volume2 } from "@/ui/lineIcons";
import { useVoicePreview } from "./useVoicePreview";

/**
 * Looked for inside the hint text that the preview hook returns. The two wordings must stay in
 * step: if the hint no longer contains this phrase, the button that opens the consent sheet
 * disappears.
 */
const WITHOUT_CONSENT = "未授权云端神经朗读";
/**
 * Built once at load, as the list of voices is a constant.
 */
const VOICES = VOICE_STYLES.map(({ id, label }) => ({ value: id, label }));

/**
 * The caller passes the mode shown at the time of the press, because once the save is done the
 * store can no longer tell what came before.
 */
async function chooseChatStyle(mode: ChatStyleMode, previous: ChatStyleMode): Promise<void> {
  try {
    await saveCompanionChatStyleMode(mode);
    // Reached only after a successful save. Pressing "consult" while it is already chosen stays
    // silent, and so do the other modes.
    if (mode === "consult" && previous !== "consult") showToast("已切换专业模式，下一轮启用专业分析");
  } catch {
    // Covers a failed save; the error ends here, so the caller need not wait for this function.
    showToast("对话风格保存失败，请重试");
  }
}

interface CardProps {
  Icon: KitIcon;
  label?: string;
  title: string;
  /**
   * Each line also serves as its React key, so the lines of one card must differ from each other.
   */
  lines: readonly string[];
  children?: ReactNode;
}

/**
 * Children go below the lines, inside the text column, which lines up the preview button and the
 * busy row with the text.
 */
const Card = ({ Icon, label, title, lines, children }: CardProps) => (
  <View style={styles.card}>
    <View style={h5Styles.iconMark}>
      <Icon size={18} strokeWidth={1.7} color={Colors.brand.primaryLight} />
    </View>
    <View style={styles.texts}>
      {label ? <AppText style={styles.label}>{label}</AppText> : null}
      <AppText style={styles.title}>{title}</AppText>
      {lines.map((line) => (
        <AppText key={line} style={styles.line}>
          {line}
        </AppText>
      ))}
      {children}
    </View>
  </View>
);

export function VoiceCompanionSettingsScreen({ onBack }: { onBack: () => void }) {
  // previewing is compared with the chosen voice's id: the button shows as loading only for that
  // voice, but is disabled while anything is being previewed, so no second preview starts from it.
  const { previewing, engine, hint, preview, select, refreshHint } = useVoicePreview();
  const style = useStored(voicePrefs, ({ voiceStyleId }) => getVoiceStyle(voiceStyleId));
  const mode = useStored(companionChatStyleMode);
  // The sheet is opened only after the stored consent has been loaded, so it does not come up
  // ahead of that.
  const [isConsentOpen, setConsentOpen] = useState(false);
  // Undefined if the stored mode is not among the options; the card then shows an empty title and
  // description instead of failing.
  const chatStyle = COMPANION_CHAT_STYLE_OPTIONS.find(({ value }) => value === mode);

  async function onConsent() {
    setConsentOpen(false);
    // Awaited before the toast, so the hint on the page is up to date when the user is told he can
    // try again.
    await refreshHint(true);
    // Completing the sheet is not taken as permission: the gate is asked, and the toast stays away
    // if cloud reading is still not allowed.
    if (canUseCloudNeuralTts()) showToast("已开启云端神经朗读，可再次试听声线");
  }

  return (
    <PageFrame eyebrow="Velmo与数据" title="语音与陪伴" onBack={onBack}>
      <H5SectionHeader title="选择声线" />
      {hint ? <LiveText style={styles.hint}>{hint}</LiveText> : null}
      {hint?.includes(WITHOUT_CONSENT) ? (
        <Button
          label="开启云端神经朗读"
          variant="secondary"
          size="sm"
          onPress={() => void loadPrivacyConsent().then(() => setConsentOpen(true))}
          style={styles.button}
        />
      ) : null}
      <H5ChipGroup options={VOICES} value={style.id} onChange={(id) => select(getVoiceStyle(id))} />
      <Card
        Icon={Volume2}
        label="当前声线"
        title={style.label}
        lines={[`${style.tagline} · ${style.bestFor}`, style.description]}
      >
        <Button
          label={previewing === style.id ? "试听中…" : "试听当前声线"}
          variant="secondary"
          size="sm"
          loading={previewing === style.id}
          disabled={Boolean(previewing)}
          onPress={() => preview(style)}
          style={styles.button}
        />
        {engine ? (
          <LiveText style={styles.line}>
            {engine === "neural" ? "本次试听：Velmo云端原声" : "本次试听：系统朗读（近似降级，不能代表四种云端声线）"}
          </LiveText>
        ) : null}
      </Card>
      <H5SectionHeader title="对话风格" />
      <H5ChipGroup
        options={COMPANION_CHAT_STYLE_OPTIONS}
        value={mode}
        onChange={(next) => void chooseChatStyle(next, mode)}
      />
      <Card
        Icon={MessageCircle}
        label="当前对话风格"
        title={chatStyle?.label ?? ""}
        lines={[
          mode === "auto" ? "推荐 · 自动结合睡眠数据切换" : "固定风格 · 仍结合睡眠数据",
          chatStyle?.description ?? "",
        ]}
      />
      <Card Icon={MoonStar} title="夜间自动柔和" lines={["睡前朗读会放慢语速，活泼声线也会降低节奏。"]}>
        {previewing ? <BusyRow text="正在合成或播放试听音频" /> : null}
      </Card>
      <PrivacyConsentSheet
        visible={isConsentOpen}
        flow="voice_tts"
        onClose={() => setConsentOpen(false)}
        onComplete={() => void onConsent()}
      />
    </PageFrame>
  );
}

/**
 * texts takes the width left by the icon, and its zero minWidth lets long lines wrap instead of
 * pushing the card wider.
 */
const styles = StyleSheet.create({
  hint: { ...Typography.styles.secondary, marginBottom: Spacing.sm, color: Colors.semantic.warning },
  button: { alignSelf: "flex-start", marginTop: Spacing.sm, marginBottom: Spacing.md },
  card: { flexDirection: "row", gap: Spacing.md, marginTop: Spacing.lg },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  label: { ...Typography.styles.caption, color: Colors.text.muted },
  title: h5Styles.hubTitle,
  line: h5Styles.hubCaption,
});
