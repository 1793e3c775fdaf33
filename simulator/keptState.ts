const page = typeof sessionStorage === "undefined" ? undefined : sessionStorage;

/** What lies around the phone stays as it is when the app starts anew, and so does this record, however it is changed. */
export function keepState<State extends object>(name: string, initial: State): State {
  const state = { ...initial, ...JSON.parse(page?.getItem(name) ?? "{}") } as State;
  return new Proxy(state, {
    set(target, field, value) {
      const isSet = Reflect.set(target, field, value);
      page?.setItem(name, JSON.stringify(target));
      return isSet;
    },
  });
}
