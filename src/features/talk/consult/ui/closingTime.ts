/** "12/22 23:05" by the phone's clock, or nothing for a time that can't be read. */
export function formatClosingTime(closedAt: string): string {
  const moment = new Date(closedAt);
  if (Number.isNaN(moment.getTime())) return "";
  return moment.toLocaleString("zh-CN", {
    month: "numeric",
    day: "numeric",
    hour: "2-digit",
    minute: "2-digit",
    hourCycle: "h23",
  });
}
