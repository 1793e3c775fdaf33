const { getDefaultConfig } = require("expo/metro-config");

const config = getDefaultConfig(__dirname);
// The browser build's SQLite is a wasm file.
config.resolver.assetExts.push("wasm");
// Metro hands out every file of this folder: not to a strange page whose name was pointed at this machine.
const KNOWN_HOST = /^(?:localhost|[\d.]+|\[[\da-f:.]+\])(?::\d+)?$/;
// Shared memory, which that SQLite uses, needs these two headers.
config.server.enhanceMiddleware = (middleware) => (request, response, next) => {
  if (!KNOWN_HOST.test(request.headers.host)) return response.writeHead(403).end();
  response.setHeader("Cross-Origin-Embedder-Policy", "credentialless");
  response.setHeader("Cross-Origin-Opener-Policy", "same-origin");
  return middleware(request, response, next);
};
// A module runs at its first use, not with everything that names it: what isn't drawn costs the start nothing.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
});
// Chinese texts stay as they are: escaped, each character would take six.
config.transformer.minifierConfig.output.ascii_only = false;
module.exports = config;
