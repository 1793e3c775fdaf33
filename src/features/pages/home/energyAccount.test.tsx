// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { useLayoutEffect } from "react";
import { expect, it } from "vitest";
import { defaultEnergyAccount } from "@/features/user/energy/energyRules";
import { getEnergyAccount, loadEnergyState, setEnergyAccount } from "@/features/user/energy/energyStore";
import { useEnergyAccount } from "./HomeHeader";

it("shows the energy that is read just after the first drawing", async () => {
  await loadEnergyState();
  await setEnergyAccount(defaultEnergyAccount);
  // React runs layout effects before passive ones, so the change lands between the first render
  // and a subscription made in useEffect. The hook has to read the account again to catch it.
  const { result } = renderHook(() => {
    // The account changes before anybody who subscribes in an effect can hear of it.
    useLayoutEffect(() => void setEnergyAccount({ ...defaultEnergyAccount, balance: 111 }), []);
    return useEnergyAccount();
  });
  // Lets pending effects and promises settle, since the write above is not awaited.
  await act(async () => undefined);
  // The store is compared too, which shows that the write itself arrived.
  expect([getEnergyAccount().balance, result.current.balance]).toEqual([111, 111]);
});
