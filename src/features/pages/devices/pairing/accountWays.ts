import { kindOf } from "@/features/nights/devices/deviceKinds";
import { readMac, readSerialNumber } from "../control/typedIds";

/** How a device that is read through the cloud is brought into the Wi-Fi and into the user's account. */
interface AccountWay {
  /** Reads what the account binds the device by, as the user types it. */
  read(text: string): string | null;
  refused: { toast: string; title: string; text: string };
  hint: string;
  placeholder: string;
  bound: string;
  /** The device's first record comes once it has found its way into the network. */
  isLate?: true;

  joining: string;
  nothingNear: string;
  binding: string;
  unread: string;
  unbound(id: string): string;
}

const WAYS = {
  /** The device's address in the Wi-Fi, which isn't printed on it. */
  address: {
    read: readMac,
    refused: {
      toast: "请填写 12 位床垫 WiFi MAC",
      title: "MAC 格式错误",
      text: "请填写 12 位十六进制 WiFi MAC，例如 3C71BF2E9999",
    },
    hint: "填床垫的 WiFi MAC（12 位），可在路由器的已连接设备里看到",
    placeholder: "填写床垫 WiFi MAC",
    bound: "已绑定",
    isLate: true,
    joining: "床垫插电后等 20 秒再扫描，手机靠近床垫。写入家里的 2.4GHz Wi‑Fi，床垫联网后自动绑定到当前账号。",
    nothingNear: "未搜到床垫。请插电等 20 秒后靠近床垫再扫",
    binding: "床垫已联网，正在绑定账号…",
    unread: "床垫已联网，但没读到 WiFi MAC，请在下方填写后绑定",
    unbound: (id) => `床垫已联网，账号绑定失败。WiFi MAC：${id}，可在下方重试`,
  },
  /** The number on the device's case. */
  serial: {
    read: readSerialNumber,
    refused: {
      toast: "请输入或扫描有效设备 SN",
      title: "SN 格式错误",
      text: "请填写机身序列号，例如 SNDEMO0001",
    },
    hint: "SN 印在机身或包装上，例如 14639369CE28",
    placeholder: "填写或粘贴设备 SN",
    bound: "已绑定 ",
    joining: "枕、床垫、撑腰垫都是同一套蓝牙配网：写入家里的 2.4GHz Wi‑Fi，再绑定当前账号。扫描会列出附近三机。",
    nothingNear: "未搜到设备。请通电后靠近手机，确认蓝牙名是厂家前缀",
    binding: "Wi‑Fi 已写入，正在绑定账号…",
    unread: "Wi‑Fi 已写入，账号绑定失败，请用下方 SN 再绑一次",
    unbound: () => "Wi‑Fi 已写入，账号绑定失败，请用下方 SN 再绑一次",
  },
} satisfies Record<string, AccountWay>;

export type AccountWayName = keyof typeof WAYS;

export function accountWayOf(adapterId: string): AccountWay {
  const way = kindOf(adapterId)?.pairing.way;
  return WAYS[way === "address" ? way : "serial"];
}
