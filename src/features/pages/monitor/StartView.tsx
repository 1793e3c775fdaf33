/*
 * Draws what is seen before a night is recorded: a banner on the chosen sound, an invitation, two
 * rows on what the phone measures, and the start button. It reads the stored consent and the sound
 * player's state but changes neither, and hands both actions to its caller. The consent decides
 * three things together: the wording of the sound row, whether that row can be pressed, and
 * whether the banner warns of a pause.
 */
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useStored } from "@/core/useStored";
import { bridgeSettings } from "@/features/sound/bridge/bridgeSettings";
import { getSceneIcon } from "@/features/sound/sound/sceneIcons";
import { getSoundScene } from "@/features/sound/sound/soundScenes";
import { useSoundPlayerPart } from "@/features/sound/sound/useSoundPlayerState";
import { privacyConsent } from "@/features/user/consent/consentStore";
import { AppText, Button, Colors, H5HubRow, h5Styles, Spacing, Typography, useStackedLayout } from "@/ui";
import { Activity, Mic } from "@/ui/lineIcons";
import { BedsideArt } from "./BedsideArt";

function SoundBanner({ mayPause }: { mayPause: boolean }) {
  const { sceneId, isPlaying } = useSoundPlayerPart((mix) => ({
    sceneId: mix.currentSceneId,
    isPlaying: mix.isPlaying,
  }));
  const { autoFadeOutOnSleep } = useStored(bridgeSettings);
  const scene = getSoundScene(sceneId);
  // An id without a scene draws no banner, so the page simply begins with the invitation.
  if (!scene) return null;
  const Icon = getSceneIcon(scene.id);
  const state = isPlaying ? "播放中" : "已暂停";
  const listening = autoFadeOutOnSleep ? "可边听边监测，手机躺稳几分钟后声音会淡出" : "可边听边监测";
  // A possible pause is told first, whether the sound plays or not. The promise to fade out
  // appears only while it plays, with no pause to expect and the setting on.
  const meanwhile = mayPause ? "鼾声录制时会暂停音律" : isPlaying ? listening : "监测不受影响";
  return (
    <View style={h5Styles.hubRow}>
      <Icon size={18} color={scene.color} strokeWidth={1.7} />
      <AppText style={styles.bannerText}>{`「${scene.name}」${state} · ${meanwhile}`}</AppText>
    </View>
  );
}

interface Props {
  isStarting: boolean;
  onStart: () => void;
  /**
   * Reached through the sound row alone, and only once sleepMonitoring is granted.
   */
  onChoose: () => void;
}

/** The page in the evening: what the phone will record, and one button. */
export function StartView({ isStarting, onStart, onChoose }: Props) {
  const insets = useSafeAreaInsets();
  const isStacked = useStackedLayout();
  const { sleepMonitoring: isAllowed, microphoneSnore: isHeard } = useStored(privacyConsent);
  // With both consents off the question is still open, so the row announces a later choice and
  // can't be pressed. The banner then counts on a recording, too: mayPause is false only where
  // monitoring is granted and the microphone is not.
  const sound = isHeard
    ? "在本机录下鼾声和梦话，录音不会上传"
    : isAllowed
      ? "没有打开，不会录音；点这里可以打开"
      : "录不录音，开始前由你决定";
  // The footer stands outside the ScrollView, so the button stays in reach however far the content
  // scrolls.
  return (
    <View style={styles.view}>
      <ScrollView contentContainerStyle={styles.content} showsVerticalScrollIndicator={false}>
        <SoundBanner mayPause={isHeard || !isAllowed} />
        <View style={styles.invitation}>
          <BedsideArt />
          <AppText role="heading" style={[isStacked ? h5Styles.sectionTitle : h5Styles.longLead, styles.centred]}>
            今晚让Velmo陪你入睡吧
          </AppText>
          <AppText style={styles.text}>把手机放在枕边，Velmo会默默记录你的睡眠旅程</AppText>
        </View>
        <View style={styles.rows}>
          <H5HubRow Icon={Activity} title="动作" caption="按手机感到的动作估算睡眠阶段" />
          <H5HubRow Icon={Mic} title="声音" caption={sound} onPress={isAllowed ? onChoose : undefined} />
        </View>
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: insets.bottom + Spacing.lg }]}>
        <Button label="开始睡眠监测" onPress={onStart} loading={isStarting} fullWidth />
        <AppText style={styles.note}>加速度计分析睡眠阶段，麦克风可选听鼾（非医疗诊断）</AppText>
        <AppText style={styles.note}>整晚屏幕会留着很暗的光，请接上充电器，不要锁屏</AppText>
      </View>
    </View>
  );
}

const { body } = Typography.fontFamily;
const styles = StyleSheet.create({
  view: { flex: 1 },
  content: { flexGrow: 1, gap: Spacing.lg, paddingHorizontal: Spacing.lg, paddingBottom: Spacing.lg },
  bannerText: { ...Typography.styles.secondary, flex: 1, fontFamily: body, color: Colors.text.secondary },
  invitation: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: Spacing.sm },
  centred: { textAlign: "center" },
  text: { ...Typography.styles.secondary, fontFamily: body, textAlign: "center", color: Colors.text.secondary },
  rows: { gap: Spacing.sm },
  footer: { gap: Spacing.sm, paddingHorizontal: Spacing.lg, paddingTop: Spacing.sm },
  note: { ...Typography.styles.caption, fontFamily: body, textAlign: "center", color: Colors.text.muted },
});
