/*
 * Shows the user's friends as candidates for sleep partners. After a short wait the screen fetches
 * the friends, turns them into candidates and draws a row for each. The candidate list alone
 * decides what is seen: null draws the animation, an empty list the empty state, a filled one the
 * rows. A row adds its candidate to the partner store and also listens to that store, which is how
 * its button changes after the tap.
 */
import { useEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { fetchFriends } from "@/features/play/social/api/friendApi";
import type { SocialFriend } from "@/features/play/social/api/types";
import { getEnergyAccount } from "@/features/user/energy/energyStore";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import {
  AppText,
  Button,
  Colors,
  EmptyState,
  EnergyAmount,
  H5Surface,
  PageFrame,
  Radius,
  Spacing,
  showToast,
  Typography,
  UserAvatar,
  useLive,
} from "@/ui";
import { UserRound } from "@/ui/lineIcons";
import { MatchingAnimation } from "./MatchingAnimation";
import { addPartner, hasEncouragedToday, type StarMatchCandidate, sleepPartners } from "./partners";

/**
 * This wait comes before the request and adds to it: if the answer takes 300 ms, the animation
 * stays for about 1500 ms.
 */
const LEAST_SEARCH_MS = 1200;

/**
 * `||` lets an empty nickname fall through as well as a missing one. With neither name, the id
 * "123456" becomes 用户1234. The empty avatar makes the row draw the plain user icon.
 */
const toCandidate = ({ id, nickname, username }: SocialFriend, sleepType: string): StarMatchCandidate => ({
  ...{ id, sleepType, avatar: "", similarity: 0, tag: "好友" },
  name: nickname || username || `用户${id.slice(0, 4)}`,
});

function PartnerRow({ partner, index }: { partner: StarMatchCandidate; index: number }) {
  const { id, name, avatar, tag, sleepType } = partner;
  // Taken from the store and not from local state, so a friend who became a partner earlier gets
  // the encourage button at once, and a new one as soon as the store has changed.
  const isKnown = useStored(sleepPartners, (partners) => partners.some((other) => other.id === id));
  // The initialiser asks the store once, when the row mounts; later renders do not ask again.
  const [isEncouraged, setEncouraged] = useState(() => hasEncouragedToday(id));
  // Held in state so that a redraw keeps the progress of the entry instead of starting again at 0.
  const [entry] = useState(() => new Animated.Value(0));
  useEffect(() => {
    // The rows come in one after another: index 0 starts at once, index 3 after 300 ms.
    const enter = Animated.timing(entry, { toValue: 1, duration: 350, delay: index * 100, useNativeDriver: true });
    enter.start();
    return () => enter.stop();
  }, [entry, index]);

  function resonate() {
    void addPartner(partner);
    showToast(`已将「${name}」加入睡眠伙伴`);
  }
  function encourage() {
    setEncouraged(true);
    showToast("真实鼓励消息接口即将接入，当前不再生成本地假互动");
  }
  // Drives the shift from the same value as the opacity: at 0.5 the row is half visible and 8
  // points to the right of its place.
  const translateX = entry.interpolate({ inputRange: [0, 1], outputRange: [16, 0] });
  return (
    <Animated.View style={{ opacity: entry, transform: [{ translateX }] }}>
      <H5Surface style={styles.row}>
        {avatar ? <UserAvatar avatar={avatar} /> : <UserRound size={32} color={Colors.text.muted} />}
        <View style={styles.texts}>
          <AppText numberOfLines={1} style={styles.name}>
            {name}
          </AppText>
          <AppText style={styles.tag}>{tag}</AppText>
          <AppText style={styles.note}>{sleepType}</AppText>
        </View>
        {isKnown ? (
          <Button
            label={isEncouraged ? "已鼓励" : "送鼓励"}
            variant={isEncouraged ? "ghost" : "secondary"}
            size="sm"
            disabled={isEncouraged}
            onPress={encourage}
          />
        ) : (
          <Button label="发起共鸣" size="sm" onPress={resonate} />
        )}
      </H5Surface>
    </Animated.View>
  );
}

/** The user's friends, of whom he makes sleep partners. */
export function StarMatchScreen({ sleepType, onClose }: { sleepType: string; onClose: () => void }) {
  /** Null while they are looked for. */
  const [candidates, setCandidates] = useState<StarMatchCandidate[] | null>(null);
  const balance = useLive(() => getEnergyAccount().balance);
  // A new sleep type first runs the cleanup, then waits and fetches again. Candidates already
  // found stay on the screen meanwhile, as nothing sets them back to null.
  useEffect(() => {
    // Clearing the timer helps only during the wait. Once the request is under way, this flag
    // keeps a late answer for an older sleep type, or for a closed screen, out of the state.
    let isWanted = true;
    const timer = setTimeout(async () => {
      const friends = await fetchFriends();
      if (!isWanted) return;
      // A failed request keeps the list known so far. On the first search there is none, so null
      // becomes an empty list, which ends the animation.
      setCandidates((known) =>
        friends.ok ? friends.data.map((friend) => toCandidate(friend, sleepType)) : (known ?? []),
      );
    }, LEAST_SEARCH_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [sleepType]);

  const amount = <EnergyAmount amount={formatEnergyFull(balance)} />;
  return (
    <PageFrame eyebrow="真实社交关系" title="zu共鸣" onBack={onClose} close trailing={amount}>
      {candidates ? null : <MatchingAnimation />}
      {candidates?.length === 0 ? (
        <EmptyState
          icon="user"
          title="还没有可匹配的伙伴"
          subtitle="先去zu认识朋友，建立真实好友关系后再回来匹配。"
          actionLabel="去zu看看"
          onAction={onClose}
        />
      ) : null}
      {candidates?.length ? (
        <View style={styles.list}>
          <AppText style={styles.name}>{`找到 ${candidates.length} 位真实好友`}</AppText>
          <AppText style={styles.note}>可选择一位建立睡眠伙伴关系</AppText>
          {candidates.map((candidate, index) => (
            <PartnerRow key={candidate.id} partner={candidate} index={index} />
          ))}
          <Button label="完成" onPress={onClose} fullWidth />
        </View>
      ) : null}
    </PageFrame>
  );
}

const { rowTitle, secondary, caption } = Typography.styles;
const styles = StyleSheet.create({
  list: { gap: Spacing.md },
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  name: { ...rowTitle, color: Colors.text.primary },
  tag: {
    ...caption,
    alignSelf: "flex-start",
    paddingHorizontal: 8,
    borderRadius: Radius.tag,
    overflow: "hidden",
    color: Colors.brand.secondary,
    backgroundColor: Colors.brand.secondaryGlow,
  },
  note: { ...secondary, color: Colors.text.muted },
});
