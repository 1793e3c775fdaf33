/** What went wrong, in words that the user can read: a phone's modules and libraries speak English. */
export function failureText(failure: unknown, otherwise: string): string {
  const message = typeof failure === "string" ? failure : (failure as Error | null)?.message;
  return message && /\p{Script=Han}/u.test(message) ? message : otherwise;
}
