import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Duplex } from "node:stream";
import type { Model } from "./ai/model";
import { aiRoutes } from "./ai/routes";
import { authRoutes } from "./auth";
import { cbtiRoutes } from "./cbti/routes";
import { clockRoutes } from "./clockRoutes";
import { controlRoutes } from "./control";
import { energyRoutes } from "./energy";
import { expertRoutes } from "./experts";
import { createFaults } from "./faults";
import { gardenRoutes } from "./garden";
import { healthRoutes } from "./health";
import { isFromHere, type Route, type Shared } from "./http";
import { interventionTrackRoutes } from "./interventionTracks";
import { iotRoutes } from "./iot/routes";
import { nightSchoolRoutes } from "./nightSchool";
import { pushRoutes } from "./push";
import { radarRoutes } from "./radar/routes";
import { serve } from "./serve";
import { shopRoutes } from "./shop";
import { socialRoutes } from "./social/routes";
import { soundRoutes } from "./sounds/routes";
import { speechRoutes } from "./speech";
import { openStore } from "./store";
import { syncRoutes } from "./sync";
import { transcriptionRoutes } from "./transcription";
import { openRealtime } from "./voice/realtime";

export interface ServerOptions {
  /** 0 takes a free one. */
  port?: number;
  /** Kept between runs; in memory without it. */
  dataDir?: string;
  /** Every phone's code, so that nobody has to read it; new ones can then be asked for without a pause. */
  fixedCode?: string;
  /** Without it the AI is rules alone. */
  model?: Model;
}

export interface RunningServer extends Shared {
  url: string;
  close(): Promise<void>;
}

export const routes: readonly Route[] = [
  ...authRoutes,
  ...pushRoutes,
  ...syncRoutes,
  ...healthRoutes,
  ...energyRoutes,
  ...shopRoutes,
  ...aiRoutes,
  ...speechRoutes,
  ...transcriptionRoutes,
  ...soundRoutes,
  ...interventionTrackRoutes,
  ...iotRoutes,
  ...radarRoutes,
  ...expertRoutes,
  ...nightSchoolRoutes,
  ...cbtiRoutes,
  ...gardenRoutes,
  ...socialRoutes,
  ...clockRoutes,
  ...controlRoutes,
];

/** The maker's server as the app knows it, for development and tests: only this machine reaches it. */
export async function startServer(options: ServerOptions = {}): Promise<RunningServer> {
  const { port = 0, dataDir, fixedCode = "", model } = options;
  const shared: Shared = {
    store: openStore(dataDir),
    faults: createFaults(),
    fixedCode,
    aiTexts: [],
    heardTexts: [],
    saidTexts: new Map(),
    model,
  };
  const sockets = new Set<Duplex>();

  const server = createServer((request, response) => {
    if (!isFromHere(request)) return void response.writeHead(403).end();
    serve(request, response, routes, shared).catch((failure: unknown) => {
      // A phone that left in the middle of its call is no failure of ours.
      if (!response.socket || response.socket.destroyed) return;
      console.error("[server]", failure);
      if (response.headersSent) response.destroy();
      else response.writeHead(500, { "Content-Type": "application/json" }).end('{"error":"server_error"}');
    });
  });
  // On a machine that stood still, this time would be over before a request that has come is read.
  server.keepAliveTimeout = 0;
  server.on("upgrade", (request, socket) => {
    if (!isFromHere(request)) return void socket.end("HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n");
    sockets.add(socket.on("close", () => sockets.delete(socket)));
    openRealtime(request, socket, shared);
  });
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject).listen(port, "127.0.0.1", resolve);
  });
  return {
    ...shared,
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      server.closeAllConnections();
      for (const socket of sockets) socket.destroy();
      await new Promise((resolve) => server.close(resolve));
      shared.store.close();
    },
  };
}
