/*
 * Binds the features into one record, from a folder's path to the object that its `join.ts`
 * exports. The order of the keys is data here: `FEATURE_ORDER` is read off it, so moving a line
 * changes more than the looks. The imports are sorted by path instead and say nothing about that
 * order. A folder with nothing to join stands with `{}`, which keeps its place in the order, and
 * whoever walks the values must therefore expect a field such as `pages` to be absent. Importing
 * the record loads all the joined modules with it.
 */
import type { Feature } from "@/core/feature";
import { cbti } from "@/features/mind/cbti/join";
import { dreams } from "@/features/mind/dreams/join";
import { insights } from "@/features/mind/insights/join";
import { memory } from "@/features/mind/memory/join";
import { notices } from "@/features/mind/notices/join";
import { seeds } from "@/features/mind/seeds/join";
import { beds } from "@/features/nights/beds/join";
import { deviceCore } from "@/features/nights/deviceCore/join";
import { devices } from "@/features/nights/devices/join";
import { health } from "@/features/nights/health/join";
import { radar } from "@/features/nights/radar/join";
import { sleep } from "@/features/nights/sleep/join";
import { wearables } from "@/features/nights/wearables/join";
import { cbtiPages } from "@/features/pages/cbti/join";
import { deviceScreens } from "@/features/pages/devices/join";
import { discover } from "@/features/pages/discover/join";
import { dreamPages } from "@/features/pages/dreams/join";
import { experts } from "@/features/pages/experts/join";
import { home } from "@/features/pages/home/join";
import { monitorPages } from "@/features/pages/monitor/join";
import { nightSchoolPages } from "@/features/pages/nightSchool/join";
import { noticePages } from "@/features/pages/notices/join";
import { report } from "@/features/pages/report/join";
import { settings } from "@/features/pages/settings/join";
import { shopPages } from "@/features/pages/shop/join";
import { soundPages } from "@/features/pages/sound/join";
import { wallet } from "@/features/pages/wallet/join";
import { garden } from "@/features/play/garden/join";
import { nightSchool } from "@/features/play/nightSchool/join";
import { pet } from "@/features/play/pet/join";
import { pressure } from "@/features/play/pressure/join";
import { ritual } from "@/features/play/ritual/join";
import { shop } from "@/features/play/shop/join";
import { tasks } from "@/features/play/tasks/join";
import { bridge } from "@/features/sound/bridge/join";
import { sleepMonitor } from "@/features/sound/sleepMonitor/join";
import { sound } from "@/features/sound/sound/join";
import { voice } from "@/features/sound/voice/join";
import { bedtimeStory } from "@/features/talk/bedtimeStory/join";
import { chat } from "@/features/talk/chat/join";
import { companion } from "@/features/talk/companion/join";
import { consult } from "@/features/talk/consult/join";
import { creativeTools } from "@/features/talk/creativeTools/join";
import { dreamTalk } from "@/features/talk/dreams/join";
import { intents } from "@/features/talk/intents/join";
import { consent } from "@/features/user/consent/join";
import { energy } from "@/features/user/energy/join";
import { notifications } from "@/features/user/notifications/join";
import { profile } from "@/features/user/profile/join";
import { sync } from "@/features/user/sync/join";

/** Every feature by its folder, in their order: each uses only those before it. What it brings stands in its `join.ts`. */
export const FEATURES: Readonly<Record<string, Feature>> = {
  "user/legal": {},
  "user/account": {},
  "user/consent": consent,
  "user/sync": sync,
  "user/profile": profile,
  "user/planMode": {},
  "user/notifications": notifications,
  "user/energy": energy,
  "nights/devices": devices,
  "nights/sleep": sleep,
  "nights/sleepSafety": {},
  "nights/sleepWording": {},
  "nights/deviceCore": deviceCore,
  "nights/health": health,
  "nights/sleepCharts": {},
  "nights/deviceKit": {},
  "nights/wearables": wearables,
  "nights/beds": beds,
  "nights/radar": radar,
  "mind/memory": memory,
  "mind/ai": {},
  "mind/insights": insights,
  "mind/velmo": {},
  "mind/seeds": seeds,
  "mind/dreams": dreams,
  "mind/cbti": cbti,
  "mind/notices": notices,
  "sound/voice": voice,
  "sound/sound": sound,
  "sound/bridge": bridge,
  "sound/sleepMonitor": sleepMonitor,
  "sound/guardian": {},
  "talk/safety": {},
  "talk/agent": {},
  "talk/cards": {},
  "talk/consult": consult,
  "talk/creativeTools": creativeTools,
  "talk/chat": chat,
  "talk/intents": intents,
  "talk/dreams": dreamTalk,
  "talk/bedtimeStory": bedtimeStory,
  "talk/cbti": {},
  "talk/companion": companion,
  "play/social": {},
  "play/nightSchool": nightSchool,
  "play/pressure": pressure,
  "play/garden": garden,
  "play/ritual": ritual,
  "play/pet": pet,
  "play/shop": shop,
  "play/tasks": tasks,
  "pages/settings": settings,
  "pages/devices": deviceScreens,
  "pages/experts": experts,
  "pages/dreams": dreamPages,
  "pages/cbti": cbtiPages,
  "pages/report": report,
  "pages/notices": noticePages,
  "pages/monitor": monitorPages,
  "pages/sound": soundPages,
  "pages/shop": shopPages,
  "pages/wallet": wallet,
  "pages/discover": discover,
  "pages/nightSchool": nightSchoolPages,
  "pages/home": home,
};

/**
 * Read off the record once, when the module loads, so a new feature has to be entered in one place
 * only. `Object.keys` gives string keys in the order they were written, as long as none looks like
 * a whole number, and these paths don't: `user/legal` comes first, `user/energy` has index 7,
 * `nights/devices` index 8, and `pages/home` is last. Features with `{}` are in the list too. The
 * entries are whole paths because the last part alone is not unique: `cbti` stands under `mind`,
 * `talk` and `pages`.
 */
export const FEATURE_ORDER: readonly string[] = Object.keys(FEATURES);
