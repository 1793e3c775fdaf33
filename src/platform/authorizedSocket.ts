/** React Native takes headers as a third argument, which the types of the browser's socket don't know. */
type SocketWithHeaders = new (address: string, protocols: undefined, options: object) => WebSocket;

/** Opens a WebSocket that names the caller in its handshake. */
export const openAuthorizedSocket = (address: string, token: string): WebSocket =>
  new (WebSocket as unknown as SocketWithHeaders)(address, undefined, {
    headers: { Authorization: `Bearer ${token}` },
  });
