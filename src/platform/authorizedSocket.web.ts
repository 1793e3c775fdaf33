/** Browsers send no header with a handshake; the development server takes the token from the address instead. */
export const openAuthorizedSocket = (address: string, token: string): WebSocket =>
  new WebSocket(`${address}?token=${encodeURIComponent(token)}`);
