/** The server's address is a setting of the build; without one the app works on the phone alone. */
const isLoopback = (address: string) => /^http:\/\/(127\.0\.0\.1|localhost)(:\d+)?(\/|$)/.test(address);

export function readApiBaseUrl(setting: string | undefined, allowLoopback: boolean): string {
  const address = (setting ?? "").replace(/\/$/, "");
  const isAllowed = address.startsWith("https://") || (allowLoopback && isLoopback(address));
  if (address && !isAllowed) throw new Error("生产构建仅允许使用 HTTPS API 地址");
  return address;
}

export const API_BASE_URL = readApiBaseUrl(
  process.env.EXPO_PUBLIC_API_BASE_URL,
  __DEV__ || process.env.EXPO_PUBLIC_ALLOW_LOOPBACK_API === "1",
);

export const isApiEnabled = (): boolean => API_BASE_URL !== "";
