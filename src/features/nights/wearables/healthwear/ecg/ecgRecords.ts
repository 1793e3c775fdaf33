import { createLog } from "@/core/log";
import { MINUTE_MS } from "@/core/time";
import type { DeviceRef } from "@/features/nights/devices/types";
import { type EcgReportView, reportOfSession } from "@/features/nights/health/ecgReport";
import { tryRestoreEcgWavesFromBand } from "@/features/nights/health/ecgRestore";
import { getEcgHistory, getEcgSession, subscribeEcgSessions } from "@/features/nights/health/ecgStore";
import type { EcgBandRecord } from "@/platform/healthwearModule.types";
import { showToast } from "@/ui/Toast";
import { healthwearExtendedNative } from "../healthwearExtendedNative";
import { healthwearNative } from "../healthwearNative";
import { answerOf, type EcgStateStore, formatEcgError } from "./ecgState";

const MOST_LISTED = 30;
const MOST_RESTORED = 3;

const log = createLog("HealthWearEcg");

const isSame = (a: EcgBandRecord | undefined, b: EcgBandRecord): boolean =>
  a?.startTimeMs === b.startTimeMs && a?.collectSN === b.collectSN;

/** The ECGs that are kept, by the phone and by the band. */
export function createEcgRecords({ get, change, show }: EcgStateStore) {
  /** The ECG that was asked for last, which alone is shown. */
  let wanted = {};
  let restore = new AbortController();
  let transfers: Promise<unknown> = Promise.resolve();
  const follow = (transfer: Promise<unknown>) => {
    transfers = Promise.allSettled([transfers, transfer]);
  };

  const isFree = () => get().stage === "idle";
  /** Answers whether what was asked for now may still be shown when it comes. */
  function want(): () => boolean {
    const mine = {};
    wanted = mine;
    return () => wanted === mine && isFree();
  }

  async function loadSessions(): Promise<void> {
    change({ sessions: await getEcgHistory({ limit: MOST_LISTED }) });
  }

  /** Ends a restore after the record in hand; resolves when the band has nothing more to send. */
  async function interrupt(): Promise<void> {
    restore.abort();
    restore = new AbortController();
    await transfers;
  }

  async function fetchRecord(record: EcgBandRecord, index: number): Promise<void> {
    const isWanted = want();
    // An ECG that was taken since has moved the others.
    const bandRecords = await healthwearNative.listEcgRecords();
    change({ bandRecords });
    const place = isSame(bandRecords[index], record) ? index : bandRecords.findIndex((other) => isSame(other, record));
    const { samples, sampleCount } = await healthwearExtendedNative.downloadEcgRecord(place);
    const told = await healthwearExtendedNative.getEcgAiDiagnosis().catch(() => null);
    if (!isWanted()) return;
    const measuredAt = record.startTimeMs ? record.startTimeMs + MINUTE_MS : Date.now();
    const report: EcgReportView | null = told && { ...told, sampleCount, measuredAt };
    if (samples.length || report) {
      show(samples, { report, status: samples.length ? `历史波形 · ${sampleCount} 原始采样点` : "" });
    }
    showToast(samples.length ? `已下载 ${sampleCount} 个 ECG 原始采样点` : "下载为空");
  }

  return {
    /** Follows the stored ones. Answers the release. */
    open(): () => void {
      void loadSessions();
      return subscribeEcgSessions(() => void loadSessions());
    },

    interrupt,

    /** What the band has, and what of it the phone lacks. In the background. */
    async refresh(device: DeviceRef): Promise<void> {
      if (!isFree()) return;
      const { signal } = restore;
      try {
        const bandRecords = await healthwearNative.listEcgRecords();
        if (bandRecords.length) change({ bandRecords });
      } catch (failure) {
        log.warn("listEcgRecords", failure);
      }
      if (!device.deviceId || !healthwearExtendedNative.isAvailable() || signal.aborted) return;
      const band = {
        listEcgRecords: healthwearNative.listEcgRecords,
        downloadEcgRecord: healthwearExtendedNative.downloadEcgRecord,
      };
      follow(tryRestoreEcgWavesFromBand(band, { ...device, maxDownloads: MOST_RESTORED, signal }));
    },

    /** Lists the band's ECGs, at the user's wish. */
    async list(): Promise<void> {
      if (!isFree() || get().isListing) return;
      change({ isListing: true });
      try {
        const bandRecords = await answerOf(healthwearNative.listEcgRecords(), "ECG_LIST_TIMEOUT");
        change({ bandRecords });
        showToast(bandRecords.length ? `手环上有 ${bandRecords.length} 条 ECG 记录` : "暂无 ECG 历史");
      } catch (failure) {
        showToast(formatEcgError(failure));
      }
      change({ isListing: false });
    },

    async show(id: string): Promise<void> {
      if (!isFree()) return;
      const isWanted = want();
      const session = await getEcgSession(id);
      if (!isWanted()) return;
      if (!session) return showToast("本机记录不存在");
      const { samples } = session;
      const status = samples.length ? `本机历史波形 · ${samples.length} 点` : "本机仅有结论，波形需连接手环补拉";
      show(samples, { report: reportOfSession(session), sessionId: id, status });
      if (!samples.length) showToast("结论已恢复；波形需连接手环后自动补拉");
    },

    /** Fetches one of the band's ECGs, by its place in the list. */
    async fetch(index: number): Promise<void> {
      const record = get().bandRecords[index];
      if (!record || !isFree() || get().fetching !== null || !healthwearExtendedNative.isAvailable()) return;
      change({ fetching: index });
      const transfer = answerOf(
        interrupt().then(() => fetchRecord(record, index)),
        "ECG_LIST_TIMEOUT",
      );
      follow(transfer);
      await transfer.catch((failure) => showToast(formatEcgError(failure)));
      change({ fetching: null });
    },
  };
}

export type EcgRecords = ReturnType<typeof createEcgRecords>;
