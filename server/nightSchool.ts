/*
 * Answers the calls about an evening class and about small sleep experiments, using two kinds of
 * store entry. A finished class becomes a `classCheckIn`, and both the cohort and the wall are
 * read from these, filtered by concern and sorted newest first. An experiment must go through
 * `commit` before `reveal` can add its outcome, and the two group answers then look at the
 * experiments with the same date, kind and hypothesis. Keys begin with the caller's id, the prefix
 * by which `removeUser` clears them.
 */
import { cutText } from "@/core/cutText";
import { asNumber } from "@/core/read";
import { HOUR_MS } from "@/core/time";
import { serverNow } from "./clock";
import { type Answer, type Call, refuse, route, textOf } from "./http";
import type { Store } from "./store";
import type { User } from "./users";

/** A class that somebody has finished, with what he left for the others. */
interface CheckIn {
  user: string;
  concern: string;
  nightDate: string;
  episodeIndex: number;
  wallNote?: string;
  at: string;
}

/**
 * Written by `commit` without `resultBucket`, which `reveal` adds. A repeated commit under the
 * same id replaces the whole entry, so it stands without a result again.
 */
interface Experiment {
  nightDate: string;
  experimentKind: string;
  hypothesisId: string;
  noteText: string;
  resultBucket?: string;
}

const MOST_NOTES = 50;
/**
 * `checkIn` shortens a longer note instead of refusing the class.
 */
const LONGEST_NOTE = 15;
/** Who has finished a class within this time was in class tonight, on either side of midnight. */
const EVENING_MS = 8 * HOUR_MS;
/**
 * What `reveal` accepts, and also the keys of the answer in `showGroupResult`.
 */
const BUCKETS = ["hit", "partial", "miss", "insufficient_data"];

/**
 * A guest or a user: the routes below are open to both, and `authorise` has turned away calls
 * without a subject.
 */
const subjectOf = ({ subject }: Call) => subject?.sub ?? "";
const isDate = (text: string) => /^\d{4}-\d{2}-\d{2}$/.test(text);

/** Newest first. */
const checkIns = (store: Store, concern: string): CheckIn[] =>
  store
    .list<CheckIn>("classCheckIn")
    .map(({ value }) => value)
    .filter((checkIn) => checkIn.concern === concern)
    .sort((a, b) => b.at.localeCompare(a.at));

/**
 * `||` and not `??`, because a new account's nickname is an empty text.
 */
const aliasOf = (store: Store, user: string) => store.get<User>("user", user)?.nickname || "同学";

function showCohort(call: Call): Answer {
  const { store, query } = call;
  const all = checkIns(store, query.get("concern") ?? "");
  // At 01:00 a class finished at 22:00 still counts, one finished at 16:30 doesn't.
  const tonight = all.filter(({ at }) => Date.parse(at) > serverNow(store) - EVENING_MS);
  // The newest check-in of somebody else, from whichever evening. `tonight` holds the same objects
  // as `all`, so `includes` below finds it by identity.
  const mate = all.find(({ user }) => user !== subjectOf(call));
  const classmate = mate && {
    userId: mate.user,
    alias: aliasOf(store, mate.user),
    avatar: "🌙",
    attendedTonight: tonight.includes(mate),
  };
  // Counts people, not check-ins, and the caller is among them.
  const onlineTonight = new Set(tonight.map(({ user }) => user)).size;
  return { json: { cohort: { ...(classmate && { classmate }), onlineTonight } } };
}

/** Takes a finished class in, one for each evening: a phone that is not sure asks again. */
function checkIn(call: Call): Answer {
  const { store, body } = call;
  const [concern, nightDate] = [textOf(body.mainConcern), textOf(body.nightDate)];
  const episodeIndex = asNumber(body.episodeIndex);
  // Compared with undefined, since 0 is a valid index.
  if (!concern || !isDate(nightDate) || episodeIndex === undefined) return refuse(400, "invalid_check_in");
  const wallNote = cutText(textOf(body.wallNote).trim(), LONGEST_NOTE);
  const user = subjectOf(call);
  const at = new Date(serverNow(store)).toISOString();
  const entry: CheckIn = { user, concern, nightDate, episodeIndex, at, ...(wallNote && { wallNote }) };
  // The key has no concern in it: a second class on the same date replaces the first, even under
  // another concern.
  store.set("classCheckIn", `${user}:${nightDate}`, entry);
  return { json: { ok: true } };
}

function showWall({ store, query }: Call): Answer {
  // A missing, zero or unreadable limit becomes 50; "80" is lowered to 50 and "10" stays. It is
  // applied after check-ins without a note have dropped out, so these take up no places.
  const limit = Math.min(MOST_NOTES, Number(query.get("limit")) || MOST_NOTES);
  const notes = checkIns(store, query.get("concern") ?? "").flatMap(
    ({ user, nightDate, episodeIndex, wallNote, at }) =>
      wallNote
        ? {
            id: `${user}:${nightDate}`,
            nightDate,
            text: wallNote,
            createdAt: at,
            episodeIndex,
            alias: aliasOf(store, user),
          }
        : [],
  );
  return { json: { notes: notes.slice(0, limit) } };
}

const experimentKey = (call: Call) => `${subjectOf(call)}:${textOf(call.body.experimentId)}`;

function commit(call: Call): Answer {
  const { store, body } = call;
  const { nightDate, experimentKind, hypothesisId, noteText } = body;
  if (!textOf(body.experimentId) || !isDate(textOf(nightDate))) return refuse(400, "invalid_experiment");
  const experiment = { nightDate, experimentKind, hypothesisId, noteText };
  store.set("labExperiment", experimentKey(call), experiment);
  return { json: { ok: true } };
}

function reveal(call: Call): Answer {
  const { store, body } = call;
  const resultBucket = textOf(body.resultBucket);
  const known = store.get<Experiment>("labExperiment", experimentKey(call));
  if (!known) return refuse(404, "experiment_missing");
  if (!BUCKETS.includes(resultBucket)) return refuse(400, "invalid_result");
  store.set("labExperiment", experimentKey(call), { ...known, resultBucket });
  return { json: { ok: true } };
}

/** The experiments of those who changed the same thing that evening. */
function experimentsLike({ store, query }: Call): Experiment[] {
  // `as const` keeps the names literal, so that they can index an `Experiment`.
  const fields = ["nightDate", "experimentKind", "hypothesisId"] as const;
  return store
    .list<Experiment>("labExperiment")
    .map(({ value }) => value)
    .filter((experiment) => fields.every((field) => experiment[field] === query.get(field)));
}

function showGroup(call: Call): Answer {
  const limit = Number(call.query.get("limit")) || 20;
  const group = experimentsLike(call);
  // Cut to the limit, while `count` covers the whole group, also those without a note.
  const notes = group.flatMap(({ noteText }) => noteText || []).slice(0, limit);
  return { json: { group: { count: group.length, notes } } };
}

function showGroupResult(call: Call): Answer {
  const told = experimentsLike(call).map(({ resultBucket }) => resultBucket);
  // Two hits and one experiment without a result give hit 2 and 0 for the rest, so the sum can be
  // below the group's count.
  const result = Object.fromEntries(BUCKETS.map((bucket) => [bucket, told.filter((one) => one === bucket).length]));
  return { json: { result } };
}

const SCHOOL = "/social/night-school";
const LAB = "/social/night-lab";

export const nightSchoolRoutes = [
  route("GET", `${SCHOOL}/cohort`, "any", showCohort),
  route("POST", `${SCHOOL}/check-in`, "any", checkIn),
  route("GET", `${SCHOOL}/wall`, "any", showWall),
  route("POST", `${LAB}/commit`, "any", commit),
  route("POST", `${LAB}/reveal`, "any", reveal),
  route("GET", `${LAB}/group`, "any", showGroup),
  route("GET", `${LAB}/group-result`, "any", showGroupResult),
];
