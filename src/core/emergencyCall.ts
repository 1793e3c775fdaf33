const MAINLAND_LOCALE = /^(?:[a-z]{2,3}(?:-[a-z]{4})?-cn(?:-.*)?|zh|zh-han[st])$/i;
const MAINLAND_TIME_ZONE = /^(?:Asia\/(?:Shanghai|Urumqi|Chongqing|Harbin)|PRC)$/i;

/** 120 reaches an ambulance only in mainland China; language and clock together tell that the phone is there. */
export function canOfferMainlandEmergencyNumber(locale: string, timeZone: string): boolean {
  return MAINLAND_LOCALE.test(locale.replaceAll("_", "-")) && MAINLAND_TIME_ZONE.test(timeZone);
}

export function isInMainland(): boolean {
  const { locale, timeZone } = Intl.DateTimeFormat().resolvedOptions();
  return canOfferMainlandEmergencyNumber(locale, timeZone);
}

export const tellMainlandNumber = (isMainland: boolean): string => (isMainland ? "在中国大陆可拨打 120。" : "");

/** What to do at once, wherever a danger to the body was noticed. */
export const tellToCallHelp = (isMainland = isInMainland()): string =>
  `请立即拨打当地急救电话，也可以请身边的人帮你拨打。${tellMainlandNumber(isMainland)}避免自行开车。`;
