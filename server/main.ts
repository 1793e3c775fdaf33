/**
 * The stand-in for the maker's server, for development and tests. `npm start` runs it beside the app; alone:
 *
 *   npx tsx server/main.ts [--port 4390] [--data .data] [--fixed-code]
 *
 * It prints the SMS codes that it "sends"; with --fixed-code every code is 246810. Data stays in the folder between runs.
 * With AI_URL, AI_MODEL and, where needed, AI_KEY in its surroundings it asks a real model, see ./ai/model.
 * Tests start it in their own process: `startServer()` of ./app, then `server.faults.add(…)`, `server.aiTexts.push(…)`.
 *
 * From outside it is steered by calls such as these:
 *
 *   POST   /_control        {"on": "PUT /sync/.*", "status": 409, "times": 1}   see Fault in ./faults
 *   POST   /_control        {"on": "POST /ai/chat", "delayMs": 5000}            or "how": "hang", "cut", "garbage"
 *   POST   /_control        {"on": "POST /ai/companion-style-route", "body": {"text": "{\"redFlag\": true}"}}   hears danger
 *   POST   /_control/ai     {"texts": ["```json\n{…"], "heard": ["你好"]}       what the AI says next, and what it hears
 *   POST   /_control/users  {"phone": "13800138000", "banned": true}            also "username" with "password"
 *   POST   /_control/radar  {"mac": "246F28ABC61A", "phone": "13800138000"}    binds it to that user's account; also
 *                           {"mac": "246F28ABC61A", "presence": 0}              see `steer` in ./radar/routes
 *   POST   /_control/beds   {"sn": "SNDEMO0001", "isOn": false}                 see `steer` in ./iot/routes
 *   POST   /_control/clock  {"days": 7}                                         moves the server's time on; {} ends that
 *                           {"at": "2026-03-01T21:30:00+08:00"}                 or sets it; GET tells it
 *   POST   /_control/cbti   {"phone": "13800138000", "plan": {"status": "safety_paused"}}   see ./cbti/routes
 *   POST   /_control/strangers {"reply": "…"}                                   see `steerStrangers` in ./social/routes
 *   GET    /_control/sms    the last codes
 *   GET    /_control/log    the last calls
 *   DELETE /_control        everything is well again
 *
 * A new endpoint is a `route` in the file of its area, and that file's routes a row in ./app.
 */
import { parseArgs } from "node:util";
import { readModel } from "./ai/model";
import { startServer } from "./app";

const { values } = parseArgs({
  options: {
    port: { type: "string", default: "4390" },
    data: { type: "string", default: ".data" },
    "fixed-code": { type: "boolean", default: false },
  },
});
const server = await startServer({
  port: Number(values.port),
  dataDir: values.data,
  fixedCode: values["fixed-code"] ? "246810" : undefined,
  model: readModel(process.env),
});
console.log(`server: ${server.url}`);
