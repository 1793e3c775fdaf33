import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { deleteAddress, setDefaultAddress } from "@/features/play/shop/addresses";
import { shop } from "@/features/play/shop/shopState";
import type { ShopAddress } from "@/features/play/shop/types";
import {
  AppModal,
  AppText,
  Colors,
  EmptyState,
  h5Styles,
  openPage,
  PageFrame,
  type PageProps,
  Pressable,
  Radius,
  Spacing,
  showToast,
  TagColors,
  TextLink,
  Typography,
} from "@/ui";

const failed = () => showToast("没有存下来，请再试一次");

function AddressCard({ address, onChoose }: { address: ShopAddress; onChoose: () => void }) {
  const { id, receiverName, phone, region, detail, isDefault } = address;
  return (
    <View style={styles.card}>
      <Pressable
        role="button"
        aria-label={`${isDefault ? "默认，" : ""}${receiverName}，${phone}，${region} ${detail}`}
        onPress={onChoose}
        style={({ pressed }) => [styles.main, pressed && h5Styles.pressed]}
      >
        <View style={styles.row}>
          <AppText style={styles.name}>{`${receiverName}  ${phone}`}</AppText>
          {isDefault ? <AppText style={[styles.tag, TagColors.primary]}>默认</AppText> : null}
        </View>
        <AppText style={styles.text}>{`${region} ${detail}`}</AppText>
      </Pressable>
      <View style={[styles.row, styles.links]}>
        <TextLink
          label="编辑"
          accessibilityLabel={`编辑${receiverName}的地址`}
          onPress={() => openPage("shopAddress", { addressId: id })}
        />
        <TextLink
          label="删除"
          accessibilityLabel={`删除${receiverName}的地址`}
          onPress={() => void deleteAddress(id).catch(failed)}
        />
      </View>
    </View>
  );
}

/** The chosen address is the default from then on, and so the checkout's. */
export default function AddressPickerScreen({ visible, onClose }: PageProps<"shopAddresses">) {
  const addresses = useStored(shop, (value) => value.addresses);
  const add = () => openPage("shopAddress");
  const choose = (id: string) => void setDefaultAddress(id).then(onClose, failed);
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="收货地址">
      <PageFrame
        eyebrow="DELIVERY"
        title="收货地址"
        onBack={onClose}
        trailing={<TextLink label="＋ 新增" accessibilityLabel="新增地址" onPress={add} />}
      >
        {addresses.length ? null : (
          <EmptyState icon="user" title="还没有收货地址" actionLabel="添加地址" onAction={add} />
        )}
        {addresses.map((address) => (
          <AddressCard key={address.id} address={address} onChoose={() => choose(address.id)} />
        ))}
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.md, marginBottom: Spacing["2xl"] },
  main: { gap: Spacing.xs },
  row: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: Spacing.sm },
  links: { gap: Spacing["2xl"] },
  name: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary },
  tag: { ...Typography.styles.caption, paddingHorizontal: 6, paddingVertical: 2, borderRadius: Radius.tag },
});
