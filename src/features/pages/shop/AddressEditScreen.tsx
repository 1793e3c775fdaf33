import { type ComponentProps, useState } from "react";
import { StyleSheet, View } from "react-native";
import { createId } from "@/core/ids";
import { useStored } from "@/core/useStored";
import {
  deleteAddress,
  getAddressById,
  getAddresses,
  isMainlandMobile,
  saveAddress,
} from "@/features/play/shop/addresses";
import { shop } from "@/features/play/shop/shopState";
import type { DeliveryAddress } from "@/features/play/shop/types";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { phoneOf } from "@/features/user/account/phoneOf";
import {
  AppModal,
  AppText,
  AppTextInput,
  Button,
  Colors,
  H5SectionHeader,
  h5Styles,
  LiveText,
  PageFrame,
  type PageProps,
  Spacing,
  SwitchRow,
  showToast,
  Typography,
} from "@/ui";

interface FieldProps extends ComponentProps<typeof AppTextInput> {
  label: string;
}

const FIELDS: (FieldProps & { name: keyof DeliveryAddress })[] = [
  { name: "receiverName", label: "收货人", placeholder: "姓名", autoComplete: "name" },
  {
    ...{ name: "phone", label: "手机号", placeholder: "11 位手机号", autoComplete: "tel" },
    ...{ keyboardType: "phone-pad", maxLength: 24 },
  },
  { name: "region", label: "省市区", placeholder: "例如 上海市 浦东新区" },
  { name: "detail", label: "详细地址", placeholder: "街道、门牌号", multiline: true },
];

const failed = () => showToast("没有存下来，请再试一次");

function Field({ label, ...input }: FieldProps) {
  return (
    <View style={styles.field}>
      <AppText style={styles.label}>{label}</AppText>
      <AppTextInput
        aria-label={label}
        placeholderTextColor={Colors.text.muted}
        style={[h5Styles.field, input.multiline && h5Styles.longField]}
        {...input}
      />
    </View>
  );
}

interface FormProps {
  addressId: string | undefined;
  onBack: () => void;
  /** Saved or deleted: what was typed is no longer needed. */
  onDone: () => void;
}

function AddressForm({ addressId, onBack, onDone }: FormProps) {
  const [form, setForm] = useState(() => {
    const {
      receiverName = "",
      phone = "",
      region = "",
      detail = "",
      isDefault,
    } = (addressId && getAddressById(addressId)) || {};
    return { receiverName, phone, region, detail, isDefault: isDefault ?? getAddresses().length === 0 };
  });
  const { receiverName, phone, region, detail, isDefault } = form;
  const isPhone = isMainlandMobile(phone);
  const isValid = isPhone && [receiverName, region, detail].every((text) => text.trim());

  // The id is made once: two taps are one address.
  const [newId] = useState(() => createId("addr"));
  const save = async () => {
    // Help stands above what comes next; the parcel needs its address all the same.
    hearDanger(`${receiverName}，${detail}`);
    if (await saveAddress({ id: addressId ?? newId, ...form })) onDone();
  };
  const footer = <Button label="保存地址" fullWidth disabled={!isValid} onPress={() => void save().catch(failed)} />;
  return (
    <PageFrame eyebrow="DELIVERY" title={addressId ? "编辑地址" : "新增地址"} onBack={onBack} footer={footer}>
      <H5SectionHeader title="收货信息" />
      {FIELDS.map(({ name, ...field }) => (
        <View key={name}>
          <Field
            {...field}
            value={form[name]}
            onChangeText={(text) => setForm({ ...form, [name]: name === "phone" ? phoneOf(text) : text })}
          />
          {name === "phone" && phone.trim() && !isPhone ? (
            <LiveText style={styles.hint}>请输入 11 位手机号</LiveText>
          ) : null}
        </View>
      ))}
      <SwitchRow title="设为默认地址" value={isDefault} onChange={(value) => setForm({ ...form, isDefault: value })} />
      {addressId ? (
        <Button
          label="删除地址"
          variant="ghost"
          onPress={() => void deleteAddress(addressId).then(onDone, failed)}
          style={styles.remove}
        />
      ) : null}
    </PageFrame>
  );
}

/** What was typed is still there after a look elsewhere, unless another address has become the default meanwhile. */
export default function AddressEditScreen({ visible, onClose, addressId }: PageProps<"shopAddress">) {
  const [done, setDone] = useState(0);
  const isDefault = useStored(shop, ({ addresses }) => addresses.find(({ id }) => id === addressId)?.isDefault);
  function finish() {
    setDone(done + 1);
    onClose();
  }
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="编辑地址">
      <AddressForm key={`${addressId} ${isDefault} ${done}`} addressId={addressId} onBack={onClose} onDone={finish} />
    </AppModal>
  );
}

const styles = StyleSheet.create({
  field: { gap: Spacing.xs, marginBottom: Spacing.md },
  label: { ...Typography.styles.secondary, color: Colors.text.secondary },
  hint: {
    ...Typography.styles.secondary,
    marginTop: -Spacing.xs,
    marginBottom: Spacing.md,
    color: Colors.semantic.warning,
  },
  remove: { marginTop: Spacing.lg },
});
