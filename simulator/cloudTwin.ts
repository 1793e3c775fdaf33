/** Tells the stand-in server what has become of a device that it knows too. No other server has such a side. */
export async function tellCloudTwin(kind: "beds" | "radar", change: object): Promise<void> {
  const server = process.env.EXPO_PUBLIC_API_BASE_URL ?? "";
  if (!/^http:\/\/(?:127\.0\.0\.1|localhost)\b/.test(server)) return;
  const headers = { "Content-Type": "application/json" };
  await fetch(`${server}/_control/${kind}`, { method: "POST", headers, body: JSON.stringify(change) });
}
