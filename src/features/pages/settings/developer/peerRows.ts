/*
 * Offers rows that fill, copy, upload, list and reset gardens for trying out visits between
 * classmates. Local writes are confirmed before success is told, through expectKept on the store
 * concerned or orFail on a plain answer. The two rows that need the API explain a missing setting
 * in a dialog instead of failing. The rows depend on no settings, so they are one fixed list.
 */
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import {
  debugCopyMyGardenToPeers,
  debugFillAllPeerOverflowDew,
  debugResetGardenVisits,
} from "@/features/play/garden/peers/debugPeers";
import { peerGardens } from "@/features/play/garden/peers/localGardens";
import { listVisitPeers } from "@/features/play/garden/peers/visits";
import { debugFillOwnOverflowDew } from "@/features/play/garden/store/debugOwn";
import { dreamGarden } from "@/features/play/garden/store/dreamGarden";
import { forcePublishGardenSnapshot } from "@/features/play/garden/store/upload";
import { API_BASE_URL, isApiEnabled } from "@/features/user/account/apiConfig";
import { CloudUpload, Droplets, Eraser, Grid2x2, Sprout } from "@/ui/lineIcons";
import { type DevRow, expectKept, type Outcome, orFail } from "./table";

const NO_API = "未配置 API";
const SETTING = "EXPO_PUBLIC_API_BASE_URL";

async function handleFillOverflowDew(): Promise<Outcome> {
  const count = await debugFillOwnOverflowDew();
  // The call answers only a count, so the store that holds the own garden is checked before the
  // count is told.
  await expectKept(dreamGarden);
  return ["自己园刷怪", `已按伤苗日写入 ${count} 只压力怪。开了 API 时会覆盖上传，同学刷新后就能看见。`];
}

async function handleFillPeerOverflow(): Promise<Outcome> {
  const count = await debugFillAllPeerOverflowDew();
  await expectKept(peerGardens);
  return ["同学园刷怪", `已给 ${count} 个同学园各写入最多 3 只压力怪。`];
}

async function handleCopyGardenToPeers(): Promise<Outcome> {
  const count = await debugCopyMyGardenToPeers();
  // The copies land in the classmates' gardens, so that store is checked and not the own garden's.
  await expectKept(peerGardens);
  return ["已复制园态", `我的植株已写入 ${count} 个同学园，并按日态刷了怪。`];
}

async function handleForcePublishGarden(): Promise<Outcome> {
  if (!isApiEnabled()) return [NO_API, `请配置 ${SETTING} 后再上传。`];
  // A false answer becomes an outcome with likely causes; only a throw would end in the section's
  // general toast.
  return (await forcePublishGardenSnapshot())
    ? ["园已上传", `已 PUT 到 ${API_BASE_URL}/social/garden（需登录账号）。`]
    : ["上传失败", "请确认已登录用户账号且服务端已迁移花园表。"];
}

async function handleFetchRemotePeers(): Promise<Outcome | undefined> {
  if (!isApiEnabled()) return [NO_API, `请配置 ${SETTING}。`];
  // Must be taken before the request. Taken after it, the scope would be that of whoever is logged
  // in by then, and the check below would let a former account's friends through.
  const scope = captureMemoryScope();
  const peers = await listVisitPeers();
  // The classmates are friends of the account that was asked for.
  if (!isMemoryScopeCurrent(scope)) return undefined;
  // A remote classmate 小林 with pestLeft 2 gives "小林 · 待赶2 · 云端"; a local one lacks the last part.
  const lines = peers.map(({ alias, pestLeft, remote }) => `${alias} · 待赶${pestLeft}${remote ? " · 云端" : ""}`);
  // No peers join to an empty string, which is why `||` brings in the explanation; `??` would
  // leave the dialog blank.
  return [`同学列表 · ${peers.length}`, lines.join("\n") || "远端列表为空（需要好友或同小队，且对方已上传花园）。"];
}

async function handleResetGardenVisits(): Promise<Outcome> {
  // This call answers itself whether the reset was kept, so no store has to be probed.
  orFail(await debugResetGardenVisits());
  return ["访园已重置", "今日本地驱压次数已清零（同学园里的怪还在）。"];
}

const UPLOADING = "正在上传…";

/**
 * Built once when the module loads, including the upload row's caption; the handlers ask
 * isApiEnabled again at each tap.
 */
export const peerRows: readonly DevRow[] = [
  {
    Icon: Droplets,
    title: "给自己园刷压力怪",
    caption: "按伤苗日最多 3 只；开了 API 会覆盖上传给同学看",
    working: UPLOADING,
    act: handleFillOverflowDew,
  },
  {
    Icon: Droplets,
    title: "给同学园刷压力怪",
    caption: "每位本地同学园最多 3 只，便于测访园赶怪",
    act: handleFillPeerOverflow,
  },
  {
    Icon: Sprout,
    title: "把我的园复制给同学",
    caption: "植株写入同学园并按日态刷怪",
    act: handleCopyGardenToPeers,
  },
  {
    Icon: CloudUpload,
    title: "强制上传我的园",
    caption: isApiEnabled() ? `PUT ${API_BASE_URL}/social/garden` : NO_API,
    working: UPLOADING,
    act: handleForcePublishGarden,
  },
  {
    Icon: Grid2x2,
    title: "拉取远端同学列表",
    caption: "好友 ∪ 睡眠小队（API）",
    working: "正在拉取…",
    act: handleFetchRemotePeers,
  },
  {
    Icon: Eraser,
    title: "重置今日访园",
    caption: "清零访园赶怪次数（同学园里的怪还在）",
    destructive: true,
    act: handleResetGardenVisits,
  },
];
