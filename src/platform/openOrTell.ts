import { alert } from "./alert";
import { openLink } from "./links";

/** Opens a web address or the dialer; where the phone can't, it says how else to get there. */
export async function openOrTell(url: string): Promise<void> {
  if (await openLink(url)) return;
  const number = url.startsWith("tel:") && url.slice("tel:".length);
  if (number) alert("无法打开拨号界面", `请用电话应用拨打 ${number}。`);
  else alert("无法打开网页", `可以在浏览器里输入 ${url}`);
}
