/*
 * Shows the ring's firmware version, looks for a newer one on request and starts the upgrade. The
 * version is read when the ring becomes ready and again after an upgrade; together with the
 * outcome of the last check it decides what the text says and whether the upgrade button can be
 * pressed. Progress comes from a store outside the component, so a panel opened in the middle of
 * an upgrade shows it too.
 */
import { useEffect, useState, useSyncExternalStore } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { createLog } from "@/core/log";
import { DeviceSettingsGroup } from "@/features/nights/deviceKit/settingsSections";
import type { CrpFirmwareUpdateInfo } from "@/platform/crpModule.types";
import { AppText, Button, Colors, LiveText, Spacing, showToast, Typography } from "@/ui";
import { checkFirmwareUpdate, getFirmwareVersion, readFirmwareVersion } from "./firmware";
import { getFirmwareUpgrade, startFirmwareUpgrade, subscribeFirmwareUpgrade } from "./firmwareUpgrade";

/**
 * Either a stage of the check or, once it has succeeded, the answer itself; that is why offers
 * tests for an object.
 */
type Check = "idle" | "checking" | "error" | CrpFirmwareUpdateInfo;

interface Props {
  connected: boolean;
  /** False while the ring is being synchronised: it takes no commands then. */
  deviceReady?: boolean;
}

const log = createLog("CrpOtaPanel");

/**
 * The answer stays in the state after the upgrade it led to, so it is compared with the version on
 * each render. An answer naming 1.2 is an offer while the ring has 1.1, and lapses without a new
 * check as soon as 1.2 is read.
 */
const offers = (check: Check, version: string): boolean =>
  typeof check === "object" && check.hasUpdate === true && check.newVersion?.version !== version;

/**
 * Gives a headline and, in some cases, a second line. The three plain words have to be dealt with
 * first: only then is check known to be an answer whose newVersion can be read.
 */
function describe(check: Check, version: string): [string, string?] {
  if (check === "idle") return ["点击下方「检查更新」查看是否有新版本"];
  if (check === "checking") return ["正在检查更新…"];
  if (check === "error") return ["检查更新失败", "请确认已连接后再试"];
  if (!offers(check, version)) return ["✓ 已是最新版本", `当前 ${version}`];
  return ["↑ 发现可升级版本", `${version} → ${check.newVersion?.version || "--"}`];
}

/**
 * Gives the answer together with the toast text for it. An unknown version throws, because without
 * it nobody could tell an offer from what is already installed.
 */
async function askForUpdate(known: string): Promise<[CrpFirmwareUpdateInfo, string]> {
  if (!known) throw new Error("no version");
  const answer = await checkFirmwareUpdate();
  return [answer, answer.hasUpdate ? `发现新版本 ${answer.newVersion?.version ?? ""}` : "当前已是最新版本"];
}

/** The ring's firmware. An upgrade goes on without this panel. */
export function CrpOtaPanel({ connected, deviceReady = true }: Props) {
  const isReady = connected && deviceReady;
  const { isRunning, progress } = useSyncExternalStore(
    subscribeFirmwareUpgrade,
    getFirmwareUpgrade,
    getFirmwareUpgrade,
  );
  const [version, setVersion] = useState(getFirmwareVersion);
  const [check, setCheck] = useState<Check>("idle");

  // Reads nothing while an upgrade runs. Because isRunning is a dependency, its end triggers a new
  // read, which brings the new version onto the panel.
  useEffect(() => {
    if (!isReady || isRunning) return;
    readFirmwareVersion().then(setVersion, (failure) => log.warn("queryFirmwareVersion", failure));
  }, [isReady, isRunning]);

  async function look() {
    setCheck("checking");
    // A failed read becomes an empty string instead of an exception, since this line stands
    // outside the try. The empty version then makes askForUpdate throw inside it, so one catch
    // serves both failures, and the text chosen here beforehand tells the user which it was.
    const known = version || (await readFirmwareVersion().catch(() => ""));
    const trouble = known ? "检查更新失败" : "尚未读取到固件版本，请稍后再试";
    setVersion(known);
    try {
      const [answer, news] = await askForUpdate(known);
      setCheck(answer);
      showToast(news);
    } catch (failure) {
      log.warn("checkFirmwareUpdate", failure);
      setCheck("error");
      showToast(trouble);
    }
  }

  // Has to stand after the hooks, since React needs the same hooks in the same order on every
  // render.
  if (!connected) return null;
  const [news, detail] = describe(check, version);
  return (
    <DeviceSettingsGroup title="固件升级" footer="升级前请保持戒指电量充足并贴近手机，过程约 3–10 分钟">
      <View style={styles.panel}>
        <AppText style={styles.version}>{`当前版本：${version || (isReady ? "读取中…" : "等待连接…")}`}</AppText>
        <View style={styles.news}>
          {check === "checking" ? <ActivityIndicator size="small" color={Colors.brand.primary} /> : null}
          <LiveText standing style={styles.quiet}>
            {[news, detail].filter(Boolean).join("\n")}
          </LiveText>
        </View>
        {progress?.message ? (
          <View style={styles.news}>
            <AppText style={styles.quiet}>
              {[progress.message, progress.percent ? `${progress.percent}%` : ""].join(" ")}
            </AppText>
          </View>
        ) : null}
        <View style={styles.buttons}>
          <Button
            label="检查更新"
            variant="secondary"
            loading={check === "checking"}
            disabled={!isReady || isRunning}
            onPress={() => void look()}
            style={styles.button}
          />
          <Button
            label="开始升级"
            loading={isRunning}
            disabled={!isReady || !offers(check, version)}
            onPress={() => void startFirmwareUpgrade()}
            style={styles.button}
          />
        </View>
      </View>
    </DeviceSettingsGroup>
  );
}

const styles = StyleSheet.create({
  panel: { gap: Spacing.md, paddingVertical: Spacing.md },
  version: { ...Typography.styles.body, color: Colors.text.primary },
  news: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  quiet: { ...Typography.styles.secondary, flexShrink: 1, color: Colors.text.muted },
  buttons: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  button: { flexGrow: 1 },
});
