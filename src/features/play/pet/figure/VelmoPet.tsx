/*
 * Draws Velmo as a figure the user can tap, hold or drag over the home and shop tabs, and keeps
 * her state alive while other tabs hide her. Presence decides whether she peeks from a corner and
 * what her bubble says; useInvite adds an invitation while she is seen. What the finger does comes
 * back from useTouch as callbacks that open pages, move `position` or store a new `rest`. From
 * `rest`, or from the peek corner while there is one, each render works out `place`, and an effect
 * springs `position` to it. Hidden, the component returns null only after its hooks have run.
 */
import { useEffect, useRef, useState, useSyncExternalStore } from "react";
import { Animated, StyleSheet, useWindowDimensions, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useStored } from "@/core/useStored";
import {
  getCompanionMessageCount,
  isCompanionBadgeUnlocked,
  loadCompanionMessageCount,
} from "@/features/mind/memory/messageCounter";
import { emitShakeWakeBubble } from "@/features/talk/intents/shakeWake";
import { sleepPersona as storedPersona } from "@/features/user/profile/personaStore";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { openPage, ScreenShownContext, showToast, useLive, useTakesPress } from "@/ui";
import { hasOpenLayer, subscribeLayers } from "@/ui/layers";
import { readCurrentPetInvite } from "../invites/currentInvite";
import { lastNightScore } from "../lastNightScore";
import { usePetPresence } from "../presence/usePetPresence";
import { useShakeToWake } from "../shake/useShakeToWake";
import { canChatNow, followInvite, openTalk, PET_ACTIONS } from "../ways";
import { PetBubble } from "./PetBubble";
import { PetFigure } from "./PetFigure";
import { dropAt, PET, peekPlace, placeOf, restAt, startPlace, withinReach } from "./places";
import { useInvite } from "./useInvite";
import { useTouch } from "./useTouch";

const isInFront = () => isAppActive() && !hasOpenLayer();
/**
 * Either source can change the answer, so both are heard. It stands outside the component because
 * a new function at each render would make useSyncExternalStore subscribe anew.
 */
function subscribeFront(tell: () => void): () => void {
  const leave = [subscribeAppState(tell), subscribeLayers(tell)];
  return () => {
    for (const end of leave) end();
  };
}

/** Over the first tab and the shop; behind the others she lives on, but isn't drawn. */
export default function VelmoPet({ activeTab }: { activeTab: string }) {
  const { width, height } = useWindowDimensions();
  const { top, bottom } = useSafeAreaInsets();
  const field = { width, height, top, bottom };
  const isDrawn = activeTab === "home" || activeTab === "shop";
  const isSeen = useSyncExternalStore(subscribeFront, isInFront, isInFront) && isDrawn;
  const persona = useStored(storedPersona);
  const score = useLive(lastNightScore);
  const messages = useLive(getCompanionMessageCount);
  const isFriend = useLive(isCompanionBadgeUnlocked);
  useEffect(() => void loadCompanionMessageCount(), []);

  const isHeld = useRef(false);
  const nickname = persona?.completedAt ? persona.nickname : undefined;
  // The hold is read from a ref when presence asks, so taking her needs no render to count.
  const presence = usePetPresence(() => isSeen && !isHeld.current, score, nickname, persona);
  const { state, peekCorner, peekChance, bubbleText, bubbleVisible } = presence;
  const isPeeking = state === "peeking";
  /** Whether Velmo may speak now. Asked after a while: she may have moved since. */
  const canSay = () => !isHeld.current && presence.get().state !== "peeking";
  const { invite, isWaiting } = useInvite(isSeen, {
    canSay,
    say: presence.offerInviteLine,
    // Only the invitation's own line is withdrawn: if the bubble has moved on to other words,
    // those stay.
    unsay: (text) => presence.get().bubbleText === text && presence.dismissBubble(),
  });

  const [rest, setRest] = useState(() => restAt(field, startPlace(field)));
  // A peek leaves `rest` untouched, so afterwards she goes back to where the user left her.
  const place = peekCorner ? peekPlace(field, peekCorner, peekChance) : placeOf(field, rest);
  const [position] = useState(() => new Animated.ValueXY(place));
  const [bounce] = useState(() => new Animated.Value(1));
  // `place` is a new object at each render; its bare numbers keep the effect from restarting the
  // spring each time.
  const { x, y } = place;
  // biome-ignore lint/correctness/useExhaustiveDependencies: let go where she lay before, she still has to get there
  useEffect(() => {
    // Hidden, she is put there without a spring, so she already stands in place when the tab comes
    // back.
    if (!isDrawn) return position.setValue({ x, y });
    const spring = peekCorner ? { friction: 8, tension: 60 } : { friction: 7 };
    const move = Animated.spring(position, { toValue: { x, y }, ...spring, useNativeDriver: true });
    move.start();
    return () => move.stop();
  }, [position, x, y, rest, peekCorner, isDrawn]);

  function jump() {
    const spring = (toValue: number, friction: number) =>
      Animated.spring(bounce, { toValue, friction, useNativeDriver: true });
    Animated.sequence([spring(1.18, 3), spring(1, 4)]).start();
  }

  /** What Velmo invites to is read anew: it may be done by now. */
  async function openInvite(): Promise<boolean> {
    const current = await readCurrentPetInvite();
    // Returns before anything is dismissed, so that a tap without an invitation can still go on to
    // talk or to the peek.
    if (!current) return false;
    if (isPeeking) presence.endPeekEarly();
    presence.dismissBubble();
    followInvite(current);
    return true;
  }

  async function tap() {
    // Ahead of the await, so the finger gets its answer while the invitation is still being read.
    jump();
    if (await openInvite()) return;
    if (!isPeeking) return openTalk();
    const { toast } = presence.triggerTap();
    if (toast) showToast(toast);
  }

  function openMenu() {
    jump();
    if (isPeeking) presence.endPeekEarly();
    // This is the current render's place: ending the peek above doesn't shift the menu away from
    // where she was held.
    const at = { x: place.x + PET / 2, y: place.y + PET / 2 };
    openPage("petMenu", { ...at, ...(invite && { invitation: invite.text }) });
  }

  function pressBubble() {
    if (isPeeking) presence.endPeekEarly();
    // `bubbleText` below is still this render's, so dismissing first doesn't upset the comparison.
    presence.dismissBubble();
    // Velmo's words in the bubble are no message: the conversation opens without them.
    if (bubbleText === invite?.text) void openInvite();
    else openPage("companion");
  }

  async function wakeByShake() {
    if (canChatNow()) return;
    const { ok, message, alreadyAwake, bubble = "别晃了…头晕…" } = await presence.triggerShakeWake();
    if (!ok || alreadyAwake) return showToast(message);
    jump();
    // Asked first, since Velmo isn't drawn over the conversation either, and the toast would come
    // there instead of her words.
    if (activeTab === "companion") emitShakeWakeBubble(bubble);
    // Velmo isn't on this screen: the user reads that she was woken, and what it cost him.
    else if (!isSeen) showToast(message);
  }
  useShakeToWake(() => void wakeByShake());

  const takesPress = useTakesPress();
  const handlers = useTouch({
    isDrawn,
    isPeeking,
    place,
    onHold(isOn) {
      isHeld.current = isOn;
    },
    onTap(event) {
      if (takesPress(event)) void tap();
    },
    onLongPress: openMenu,
    onMove(to, isDrag) {
      // Up to 6 points she follows the finger without its counting as a drag, so a shaky tap
      // remains a tap.
      if (isDrag) presence.triggerDragStart();
      position.setValue(withinReach(field, to));
    },
    onDrop(to) {
      if (isPeeking) return;
      // The finger's place comes unclamped: halfway down a window 390 wide, x = −500 becomes −40
      // and then, being near the left edge, −28.
      const { edge, place: end } = dropAt(field, withinReach(field, to));
      setRest(restAt(field, end));
      presence.triggerDragEnd(edge);
    },
  });

  if (!isDrawn) return null;
  return (
    <ScreenShownContext value={isSeen}>
      <View style={styles.layer} {...handlers}>
        <Animated.View
          accessible
          role="button"
          aria-label="Velmo"
          // The invitation is said aloud once; who comes to Velmo later by a screen reader hears where a tap leads.
          accessibilityHint={invite?.text}
          accessibilityActions={ACTIONS}
          onAccessibilityAction={({ nativeEvent: { actionName } }) => {
            if (actionName === "menu") openMenu();
            else if (actionName === "chat") PET_ACTIONS.chat();
            else void tap();
          }}
          style={[styles.pet, { transform: position.getTranslateTransform() }]}
        >
          <PetFigure
            presence={presence}
            lastSleepScore={score}
            bounce={bounce}
            hasInvite={isWaiting}
            isGettingClose={messages > 0 && !isFriend}
            isFriend={isFriend}
          />
        </Animated.View>
        {bubbleVisible ? (
          <PetBubble
            key={bubbleText}
            text={bubbleText}
            hint={bubbleText === invite?.text ? "点我去" : "点我聊聊"}
            place={place}
            corner={peekCorner}
            field={field}
            onPress={pressBubble}
          />
        ) : null}
      </View>
    </ScreenShownContext>
  );
}

/** What a finger does with her, for those who can't see her. */
const ACTIONS = [{ name: "activate" }, { name: "chat", label: "聊天" }, { name: "menu", label: "快捷菜单" }];

/**
 * The layer fills the window but leaves touches beside Velmo to the screen below. She is laid at
 * 0, 0, so that her translation is her place in the window.
 */
const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, pointerEvents: "box-none" },
  pet: { position: "absolute", top: 0, left: 0 },
});
