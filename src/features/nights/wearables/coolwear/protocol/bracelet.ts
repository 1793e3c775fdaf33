/*
 * Encodes commands for bracelets, whose format has to be found by trial: braceletProbe writes the
 * same question in a given format, and encodeBraceletCmd then writes commands in the one that was
 * answered. Several formats carry less than a full frame.
 */
import { CMD } from "./constants";
import { buildOrgContent, buildPacket, joinBytes, prependDeviceType } from "./frames";

/** Which format a bracelet understands is only known once it has answered one. In the order in which they are tried. */
const FORMATS = {
  full: (cmd: number, payload: ArrayLike<number>) => prependDeviceType(buildPacket(cmd, payload)),
  noDeviceType: buildPacket,
  orgOnly: buildOrgContent,
  // The checksum covers length and command: for command 1 without payload the block is 01 01, the
  // sum 2, and its complement FD.
  orgChecksum: (cmd: number, payload: ArrayLike<number>) => {
    const block = buildOrgContent(cmd, payload);
    return joinBytes(block, [~block.reduce((sum, byte) => sum + byte, 0) & 0xff]);
  },
  // The payload is left out, so the length is 1 whatever is passed.
  lenCmd: (cmd: number) => Uint8Array.of(1, cmd),
  // Fixed bytes: neither the command nor the payload changes them.
  maker03: () => Uint8Array.of(0x55, 0xaa, 3, 1, 0x0d, 0x0a),
  deviceType1: (cmd: number, payload: ArrayLike<number>) => joinBytes([1], buildPacket(cmd, payload)),
  cmdOnly: (cmd: number) => Uint8Array.of(cmd),
  maker01: () => Uint8Array.of(0x55, 0xaa, 4, 1, 0x0d, 0x0a),
  maker06: () => Uint8Array.of(0x55, 0xaa, 6, 1, 0x0d, 0x0a),
} satisfies Record<string, (cmd: number, payload: ArrayLike<number>) => Uint8Array>;

export type BraceletFormat = keyof typeof FORMATS;
/**
 * Object.keys keeps the order in which the entries are written, so moving an entry above changes
 * the order of trial.
 */
export const BRACELET_FORMATS = Object.keys(FORMATS) as BraceletFormat[];

export const encodeBraceletCmd = (cmd: number, payload: ArrayLike<number>, format: BraceletFormat): Uint8Array =>
  FORMATS[format](cmd, payload);

/** What each format is tried with. */
export const braceletProbe = (format: BraceletFormat) => encodeBraceletCmd(CMD.GET_DEVICE_INFO, [], format);
