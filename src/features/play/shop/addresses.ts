/*
 * Keeps the user's delivery addresses inside the shop state and decides which one is the default.
 * Reads hand out copies of what shopState holds. Changes go through changeShop, whose callback
 * works out the new list from the state it is given and returns just the part that changes.
 */
import { changeShop, shopState } from "./shopState";
import type { AddressInput, DeliveryAddress, ShopAddress } from "./types";

/** An address as an order names it. */
export const deliveryOf = ({ receiverName, phone, region, detail }: ShopAddress): DeliveryAddress => ({
  receiverName,
  phone: phone.trim(),
  region,
  detail,
});

type Addresses = readonly ShopAddress[];

/**
 * Spaces around the number are forgiven, but not inside it, and neither is a country code: "138
 * 0013 8000" and "+8613800138000" both fail.
 */
export const isMainlandMobile = (phone: string): boolean => /^1[0-9]{10}$/.test(phone.trim());

/**
 * Without a marked address the first one serves, and null means that the list is empty.
 */
export const findDefaultAddress = (addresses: Addresses): ShopAddress | null =>
  addresses.find(({ isDefault }) => isDefault) ?? addresses[0] ?? null;

export const getAddresses = (): ShopAddress[] => shopState().addresses.map((address) => ({ ...address }));
export const getAddressById = (id: string): ShopAddress | null =>
  getAddresses().find((address) => address.id === id) ?? null;
export const getDefaultAddress = (): ShopAddress | null => findDefaultAddress(getAddresses());

/**
 * Marks the one address and unmarks the others in the same pass, so two defaults can't remain.
 */
const withDefault = (addresses: Addresses, id: string | undefined): Addresses =>
  addresses.map((address) => ({ ...address, isDefault: address.id === id }));

/**
 * An edited address keeps its place in the list, and a new one goes to the end.
 */
function withAddress(addresses: Addresses, saved: ShopAddress): Addresses {
  const isKnown = addresses.some(({ id }) => id === saved.id);
  const next = isKnown ? addresses.map((old) => (old.id === saved.id ? saved : old)) : [...addresses, saved];
  // A sole address becomes the default even when the user didn't ask for it.
  return saved.isDefault || next.length === 1 ? withDefault(next, saved.id) : next;
}

/** Null for a telephone number that can't be. */
export async function saveAddress(input: AddressInput): Promise<ShopAddress | null> {
  if (!isMainlandMobile(input.phone)) return null;
  const address: ShopAddress = {
    id: input.id ?? `addr_${Date.now()}`,
    receiverName: input.receiverName.trim(),
    phone: input.phone.trim(),
    region: input.region.trim(),
    detail: input.detail.trim(),
    isDefault: input.isDefault,
  };
  await changeShop(({ addresses }) => ({ addresses: withAddress(addresses, address) }));
  // Read back from the state, because isDefault may differ from what was passed in.
  return getAddressById(address.id);
}

/**
 * An unknown id changes nothing; without this check it would unmark every address.
 */
export const setDefaultAddress = (id: string): Promise<void> =>
  changeShop(({ addresses }) =>
    addresses.some((known) => known.id === id) ? { addresses: withDefault(addresses, id) } : {},
  );

export const deleteAddress = (id: string): Promise<void> =>
  changeShop(({ addresses }) => {
    const rest = addresses.filter((address) => address.id !== id);
    // When the default is deleted, the first of the rest takes over. With nothing left, the id is
    // undefined and the list stays empty.
    return { addresses: rest.some(({ isDefault }) => isDefault) ? rest : withDefault(rest, rest[0]?.id) };
  });
