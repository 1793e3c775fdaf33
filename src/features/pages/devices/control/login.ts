import { getAdapter } from "@/features/nights/deviceCore/registry";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { getApiSubjectType } from "@/features/user/account/session";

export const LOGIN_FIRST = "请先登录后再绑定设备";

/** A device in the cloud belongs to an account: a guest hears of that before he begins, not after. */
export async function lacksLogin(adapterId: string): Promise<boolean> {
  const adapter = getAdapter(adapterId);
  return adapter?.connectionType === "cloud" && isApiEnabled() && (await getApiSubjectType()) !== "user";
}
