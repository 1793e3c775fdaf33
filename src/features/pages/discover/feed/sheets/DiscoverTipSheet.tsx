/*
 * Lets the user choose or type an amount of energy and give it to one post. The chosen chip and
 * the typed text are held apart as state, and tipAmountOf makes one amount of them at each render.
 * That amount goes to confirmTip, which refuses or sends, and the sheet closes only on its yes.
 * The running state is shared with confirmTip through the name `tip` plus the post's id, while the
 * balance follows the energy store by subscription.
 */
import { useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { useOpening } from "@/features/pages/dreams/useOpening";
import { getEnergyAccount, subscribeEnergy } from "@/features/user/energy/energyStore";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import {
  AppSheet,
  AppText,
  AppTextInput,
  Button,
  Colors,
  choiceState,
  EnergyAmount,
  h5Styles,
  type PageProps,
  Pressable,
  Spacing,
  Typography,
} from "@/ui";
import { DrawnText } from "@/ui/DrawnText";
import { openedPages } from "@/ui/pages";
import { useRunning } from "../feedState";
import { confirmTip, REWARD_OPTIONS, tipAmountOf } from "../tips";

/**
 * Stands outside the component so that its identity stays the same between renders, and answers
 * the balance alone, so that other changes to the account cause no redraw.
 */
const getBalance = () => getEnergyAccount().balance;

type Props = PageProps<"postTip">;

/** The sheet may have been opened for another post meanwhile. */
const isShownFor = (postId: number) =>
  openedPages().some(({ name, told }) => name === "postTip" && (told as Partial<Props>).postId === postId);

function Tip({ visible, onClose, postId }: Props) {
  const balance = useSyncExternalStore(subscribeEnergy, getBalance, getBalance);
  // 100 is one of REWARD_OPTIONS, so a chip is marked from the start; a value that isn't in that
  // list would leave all chips unmarked.
  const [chosen, setChosen] = useState(100);
  const [custom, setCustom] = useState("");
  // Must be the very name that confirmTip gives to `once`, or the button wouldn't show that the
  // tip is under way.
  const isSending = useRunning(`tip ${postId}`);
  // With 100 chosen, "25" in the field gives 25, an empty field gives 100 again, and "abc" gives
  // 0, which disables the button.
  const amount = tipAmountOf(custom, chosen);
  const confirmation = `确认打赏 ✨ ${formatEnergyFull(amount)}`;
  async function confirm() {
    // The answer may come after the sheet was opened for another post. If post 7 was tipped and
    // the sheet now shows post 9, closing would take away the wrong one, so the open pages are
    // asked again after the wait.
    if ((await confirmTip(postId, amount)) && isShownFor(postId)) onClose();
  }
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="打赏能量"
      keyboardAvoiding
      maxHeight="70%"
      footer={
        <Button
          label={confirmation}
          fullWidth
          disabled={amount <= 0}
          loading={isSending}
          onPress={() => void confirm()}
        >
          <DrawnText style={styles.confirm}>{confirmation}</DrawnText>
        </Button>
      }
    >
      <AppText style={styles.balance}>
        我的余额：
        <EnergyAmount amount={formatEnergyFull(balance)} />
      </AppText>
      <AppText style={styles.label}>选择打赏金额</AppText>
      <View style={h5Styles.chips}>
        {REWARD_OPTIONS.map((option) => {
          // Typed text overrules the chips, so none is marked while there is some.
          const isChosen = option === chosen && !custom;
          return (
            <Pressable
              key={option}
              role="button"
              aria-label={`打赏 ${formatEnergyFull(option)}`}
              {...choiceState(isChosen)}
              onPress={() => {
                setChosen(option);
                // Needed because the typed amount wins: with "25" left in the field, a tap on 200
                // would still send 25.
                setCustom("");
              }}
              style={({ pressed }) => [h5Styles.chip, isChosen && styles.chosen, pressed && h5Styles.pressed]}
            >
              <EnergyAmount
                amount={formatEnergyFull(option)}
                style={[h5Styles.chipLabel, isChosen && styles.chosenText]}
              />
            </Pressable>
          );
        })}
      </View>
      <AppText style={styles.label}>自定义金额</AppText>
      <AppTextInput
        aria-label="自定义金额"
        value={custom}
        onChangeText={setCustom}
        placeholder="输入自定义金额..."
        inputMode="numeric"
        returnKeyType="done"
        maxLength={8}
        style={h5Styles.field}
      />
    </AppSheet>
  );
}

/** Gives some of one's energy to a post. Each opening begins anew. */
export default function DiscoverTipSheet(props: Props) {
  // A new key makes React throw the old Tip away with its state, so the amount is 100 and the
  // field empty again.
  return <Tip key={useOpening(props.visible)} {...props} />;
}

const styles = StyleSheet.create({
  confirm: { color: Colors.text.onPrimary },
  balance: { ...Typography.styles.secondary, color: Colors.text.secondary },
  label: {
    ...Typography.styles.secondary,
    marginTop: Spacing.lg,
    marginBottom: Spacing.sm,
    color: Colors.text.secondary,
  },
  chosen: { borderColor: Colors.brand.secondary, backgroundColor: Colors.brand.secondaryGlow },
  chosenText: { fontWeight: "600", color: Colors.brand.secondary },
});
