import { parseArgs } from "node:util";
import { startServer } from "./app";

const { values } = parseArgs({
  options: { port: { type: "string", default: "4390" }, data: { type: "string", default: ".data" } },
});
const { url } = await startServer({ port: Number(values.port), dataDir: values.data });
console.log(`server: ${url}`);
