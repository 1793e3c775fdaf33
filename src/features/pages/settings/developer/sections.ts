/*
 * Puts the sections of the developer's page in order and adds the two rows that belong to no other
 * list: the image test and the device lock. The page calls each section's `rows` with the current
 * settings, so captions and next values follow the latest snapshot. The garden's section joins
 * three lists, of which only the first depends on settings.
 */
import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import { testDreamImageApi } from "@/features/mind/ai/dreamImageClient";
import { loadCbtiState } from "@/features/mind/cbti/store/planStore";
import { getDeviceSdkStackLabel } from "@/features/nights/deviceCore/buildFlavor";
import {
  deviceDebugLockLabel,
  getDeviceDebugLockOptions,
  setDeviceDebugLock,
} from "@/features/nights/deviceCore/debugLock";
import { refreshGuestApiSession } from "@/features/user/account/accountOperations";
import { API_BASE_URL } from "@/features/user/account/apiConfig";
import { getApiSubjectType } from "@/features/user/account/session";
import { Bot, Watch } from "@/ui/lineIcons";
import type { DevSettings } from "./devSettings";
import { gardenRows } from "./gardenRows";
import { peerRows } from "./peerRows";
import { ritualRows } from "./ritualRows";
import { schoolSection } from "./schoolRows";
import { type DevSection, nextOf, type Outcome } from "./table";

/**
 * The image's address is cut to this many characters, so that a long one doesn't fill the dialog.
 */
const SHOWN_OF_ADDRESS = 48;

async function handleTestDreamImage(): Promise<Outcome> {
  // Only a guest's session is refreshed: a user would have to log in again.
  if ((await getApiSubjectType()) !== "user") {
    await refreshGuestApiSession();
    // Home asks the plan's state whether a guest is in.
    await loadCbtiState();
  }
  const result = await testDreamImageApi();
  // A refused request is an outcome with its reason, not a throw, so the dialog can show more than
  // the general toast.
  if (!result.ok) return ["文生图失败", `${result.reason}\n\nAPI: ${API_BASE_URL || "未配置"}`];
  return ["文生图正常", `API: ${API_BASE_URL}\n已拿到图片 URL（${result.url.slice(0, SHOWN_OF_ADDRESS)}…）`];
}

async function cycleDeviceDebugLock(current: DevSettings["lock"]): Promise<Outcome> {
  // The options are asked for at each tap, so the circle follows whatever list is offered. A
  // current lock that isn't among them has index -1 and leads to the first.
  const lock = nextOf(
    getDeviceDebugLockOptions().map(({ id }) => id),
    current,
  );
  await setDeviceDebugLock(lock);
  const told = `已锁定：${deviceDebugLockLabel(lock)}。扫描与连接仅该类型，且不会互断其它 SDK。`;
  // A falsy lock is the unlocked place in the circle, where a device label would make no sense.
  return ["设备调试锁", lock ? told : "已解除锁定，可扫描/连接全部设备类型。"];
}

/**
 * The night school's section is left out altogether when its entry is switched off in the build.
 */
export const DEV_SECTIONS: readonly DevSection[] = [
  {
    title: "AI 诊断",
    rows: () => [
      {
        Icon: Bot,
        title: "测试梦境插画 API",
        caption: `${API_BASE_URL || "未配置 API"} · 直连文生图`,
        working: "正在画…",
        act: handleTestDreamImage,
      },
    ],
  },
  ...(NIGHT_SCHOOL_ENTRY_ENABLED ? [schoolSection] : []),
  { title: "深睡花园调试", rows: (settings) => [...gardenRows(settings), ...peerRows, ...ritualRows] },
  {
    title: "设备调试",
    rows: ({ lock }) => [
      {
        Icon: Watch,
        title: "DEBUG_DEVICE_LOCK",
        caption: `${deviceDebugLockLabel(lock)} · 编译分包 ${getDeviceSdkStackLabel()} · 点击切换`,
        // Passes on the lock from the snapshot; the choice that `act` is given is not used.
        act: () => cycleDeviceDebugLock(lock),
      },
    ],
  },
];
