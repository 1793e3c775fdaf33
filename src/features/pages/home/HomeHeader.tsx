/*
 * Draws the top of home: date and greeting on one side; energy, inbox and settings on the other.
 * Profile, energy and unread state come from shared stores through hooks, while values that change
 * with the clock are read through useLive. The header itself keeps nothing and only opens other
 * pages.
 */
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { getGreeting } from "@/features/talk/chat/text/companionContent";
import { energyAccount, isSameEnergy } from "@/features/user/energy/energyStore";
import { useInboxUnread } from "@/features/user/notifications/useInbox";
import { userProfile } from "@/features/user/profile/profileStore";
import { AppText, Colors, openPage, Pressable, Spacing, Typography, UserAvatar, useLive, useStackedLayout } from "@/ui";
import { Bell } from "@/ui/lineIcons";
import { dateLine } from "./dateLine";
import EnergyBar from "./EnergyBar";
import { toPage } from "./ways";

/**
 * The selector hands the account through whole; it is written out because the comparison has to
 * come as the third argument.
 */
export const useEnergyAccount = () => useStored(energyAccount, (account) => account, isSameEnergy);

export function HomeHeader() {
  const { nickname, avatar, avatarUri, gender } = useStored(userProfile);
  // Until the profile is loaded the store answers with a name that is nobody's.
  const isNameKnown = useLive(() => userProfile.isLoaded());
  // Stacked, the header is a column and the text block drops its flex: 1, which would otherwise
  // stretch it in height instead of width.
  const isStacked = useStackedLayout();
  // Drives both the red dot and the spoken label, so a screen reader tells what the dot shows.
  // Change the two together.
  const hasUnread = useInboxUnread();
  const energy = useEnergyAccount();
  // The date and the greeting depend on the time of day, not on props or a store, so a plain call
  // would stay as it was until something else caused a render.
  const date = useLive(() => dateLine());
  const greeting = useLive(getGreeting);
  return (
    <View style={[styles.header, isStacked && styles.stacked]}>
      <View style={isStacked ? undefined : styles.copy}>
        <AppText style={styles.date}>{date}</AppText>
        <AppText role="heading" style={styles.greeting}>
          {isNameKnown ? `${greeting}，${nickname}` : greeting}
        </AppText>
      </View>
      <View style={styles.controls}>
        <EnergyBar compact account={energy} onPress={toPage("energyWallet")} />
        <Pressable
          role="button"
          aria-label={hasUnread ? "打开消息通知，有未读" : "打开消息通知"}
          onPress={() => openPage("inbox")}
          style={({ pressed }) => [styles.area, pressed && styles.pressed]}
        >
          <View style={styles.bell}>
            <Bell size={19} color={Colors.text.secondary} />
            {hasUnread ? <View style={styles.dot} /> : null}
          </View>
        </Pressable>
        <Pressable
          role="button"
          aria-label="打开个人设置"
          onPress={() => openPage("settings")}
          style={({ pressed }) => [styles.area, pressed && styles.pressed]}
        >
          <UserAvatar avatar={avatar} avatarUri={avatarUri} gender={gender} size={43} />
        </Pressable>
      </View>
    </View>
  );
}

/**
 * The bell's circle is 38 wide with a radius of half that. The dot is placed inside it: with 9
 * from the right and a width of 8 it spans 21 to 29 across, and 8 to 16 down, at the upper right
 * of the centred icon. Moving it out of the bell's view would measure these offsets from another
 * parent.
 */
const styles = StyleSheet.create({
  header: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  stacked: { flexDirection: "column", alignItems: "stretch", gap: Spacing.sm },
  copy: { flex: 1, minWidth: 0 },
  date: { ...Typography.styles.caption, fontFamily: Typography.fontFamily.body, color: Colors.text.muted },
  greeting: {
    ...Typography.styles.navigationTitle,
    fontFamily: Typography.fontFamily.brandBold,
    color: Colors.text.primary,
  },
  controls: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", justifyContent: "flex-end", gap: 6 },
  /** A fingertip's room around what is seen. */
  area: { minWidth: 44, minHeight: 44, alignItems: "center", justifyContent: "center" },
  bell: {
    width: 38,
    height: 38,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 19,
    backgroundColor: Colors.bg.card2,
  },
  dot: {
    position: "absolute",
    top: 8,
    right: 9,
    width: 8,
    height: 8,
    borderRadius: 4,
    backgroundColor: Colors.semantic.error,
  },
  pressed: { opacity: 0.7 },
});
