import e03Half from "@assets/garden/e03-half.webp";
import e03Harvested from "@assets/garden/e03-harvested.webp";
import e03Ready from "@assets/garden/e03-ready.webp";
import e03Seed from "@assets/garden/e03-seed.webp";
import e03Sprout from "@assets/garden/e03-sprout.webp";
import e03Wither from "@assets/garden/e03-wither.webp";
import e04Half from "@assets/garden/e04-half.webp";
import e04Harvested from "@assets/garden/e04-harvested.webp";
import e04Ready from "@assets/garden/e04-ready.webp";
import e04Seed from "@assets/garden/e04-seed.webp";
import e04Sprout from "@assets/garden/e04-sprout.webp";
import e04Wither from "@assets/garden/e04-wither.webp";
import e05Half from "@assets/garden/e05-half.webp";
import e05Harvested from "@assets/garden/e05-harvested.webp";
import e05Ready from "@assets/garden/e05-ready.webp";
import e05Seed from "@assets/garden/e05-seed.webp";
import e05Sprout from "@assets/garden/e05-sprout.webp";
import e05Wither from "@assets/garden/e05-wither.webp";
import e06Half from "@assets/garden/e06-half.webp";
import e06Harvested from "@assets/garden/e06-harvested.webp";
import e06Ready from "@assets/garden/e06-ready.webp";
import e06Seed from "@assets/garden/e06-seed.webp";
import e06Sprout from "@assets/garden/e06-sprout.webp";
import e06Wither from "@assets/garden/e06-wither.webp";
import e07Half from "@assets/garden/e07-half.webp";
import e07Harvested from "@assets/garden/e07-harvested.webp";
import e07Ready from "@assets/garden/e07-ready.webp";
import e07Seed from "@assets/garden/e07-seed.webp";
import e07Sprout from "@assets/garden/e07-sprout.webp";
import e07Wither from "@assets/garden/e07-wither.webp";
import e08Half from "@assets/garden/e08-half.webp";
import e08Harvested from "@assets/garden/e08-harvested.webp";
import e08Ready from "@assets/garden/e08-ready.webp";
import e08Seed from "@assets/garden/e08-seed.webp";
import e08Sprout from "@assets/garden/e08-sprout.webp";
import e08Wither from "@assets/garden/e08-wither.webp";
import e09Half from "@assets/garden/e09-half.webp";
import e09Harvested from "@assets/garden/e09-harvested.webp";
import e09Ready from "@assets/garden/e09-ready.webp";
import e09Seed from "@assets/garden/e09-seed.webp";
import e09Sprout from "@assets/garden/e09-sprout.webp";
import e09Wither from "@assets/garden/e09-wither.webp";
import e10Half from "@assets/garden/e10-half.webp";
import e10Harvested from "@assets/garden/e10-harvested.webp";
import e10Ready from "@assets/garden/e10-ready.webp";
import e10Seed from "@assets/garden/e10-seed.webp";
import e10Sprout from "@assets/garden/e10-sprout.webp";
import e10Wither from "@assets/garden/e10-wither.webp";
import e11Half from "@assets/garden/e11-half.webp";
import e11Harvested from "@assets/garden/e11-harvested.webp";
import e11Ready from "@assets/garden/e11-ready.webp";
import e11Seed from "@assets/garden/e11-seed.webp";
import e11Sprout from "@assets/garden/e11-sprout.webp";
import e11Wither from "@assets/garden/e11-wither.webp";
import e12Half from "@assets/garden/e12-half.webp";
import e12Harvested from "@assets/garden/e12-harvested.webp";
import e12Ready from "@assets/garden/e12-ready.webp";
import e12Seed from "@assets/garden/e12-seed.webp";
import e12Sprout from "@assets/garden/e12-sprout.webp";
import e12Wither from "@assets/garden/e12-wither.webp";
import e13Half from "@assets/garden/e13-half.webp";
import e13Harvested from "@assets/garden/e13-harvested.webp";
import e13Ready from "@assets/garden/e13-ready.webp";
import e13Seed from "@assets/garden/e13-seed.webp";
import e13Sprout from "@assets/garden/e13-sprout.webp";
import e13Wither from "@assets/garden/e13-wither.webp";
import e14Half from "@assets/garden/e14-half.webp";
import e14Harvested from "@assets/garden/e14-harvested.webp";
import e14Ready from "@assets/garden/e14-ready.webp";
import e14Seed from "@assets/garden/e14-seed.webp";
import e14Sprout from "@assets/garden/e14-sprout.webp";
import e14Wither from "@assets/garden/e14-wither.webp";
import e15Half from "@assets/garden/e15-half.webp";
import e15Harvested from "@assets/garden/e15-harvested.webp";
import e15Ready from "@assets/garden/e15-ready.webp";
import e15Seed from "@assets/garden/e15-seed.webp";
import e15Sprout from "@assets/garden/e15-sprout.webp";
import e15Wither from "@assets/garden/e15-wither.webp";
import e16Half from "@assets/garden/e16-half.webp";
import e16Harvested from "@assets/garden/e16-harvested.webp";
import e16Ready from "@assets/garden/e16-ready.webp";
import e16Seed from "@assets/garden/e16-seed.webp";
import e16Sprout from "@assets/garden/e16-sprout.webp";
import e16Wither from "@assets/garden/e16-wither.webp";
import e17Half from "@assets/garden/e17-half.webp";
import e17Harvested from "@assets/garden/e17-harvested.webp";
import e17Ready from "@assets/garden/e17-ready.webp";
import e17Seed from "@assets/garden/e17-seed.webp";
import e17Sprout from "@assets/garden/e17-sprout.webp";
import e17Wither from "@assets/garden/e17-wither.webp";
import e18Half from "@assets/garden/e18-half.webp";
import e18Harvested from "@assets/garden/e18-harvested.webp";
import e18Ready from "@assets/garden/e18-ready.webp";
import e18Seed from "@assets/garden/e18-seed.webp";
import e18Sprout from "@assets/garden/e18-sprout.webp";
import e18Wither from "@assets/garden/e18-wither.webp";
import e19Half from "@assets/garden/e19-half.webp";
import e19Harvested from "@assets/garden/e19-harvested.webp";
import e19Ready from "@assets/garden/e19-ready.webp";
import e19Seed from "@assets/garden/e19-seed.webp";
import e19Sprout from "@assets/garden/e19-sprout.webp";
import e19Wither from "@assets/garden/e19-wither.webp";
import e20Half from "@assets/garden/e20-half.webp";
import e20Harvested from "@assets/garden/e20-harvested.webp";
import e20Ready from "@assets/garden/e20-ready.webp";
import e20Seed from "@assets/garden/e20-seed.webp";
import e20Sprout from "@assets/garden/e20-sprout.webp";
import e20Wither from "@assets/garden/e20-wither.webp";
import e21Half from "@assets/garden/e21-half.webp";
import e21Harvested from "@assets/garden/e21-harvested.webp";
import e21Ready from "@assets/garden/e21-ready.webp";
import e21Seed from "@assets/garden/e21-seed.webp";
import e21Sprout from "@assets/garden/e21-sprout.webp";
import e21Wither from "@assets/garden/e21-wither.webp";
import e22Half from "@assets/garden/e22-half.webp";
import e22Harvested from "@assets/garden/e22-harvested.webp";
import e22Ready from "@assets/garden/e22-ready.webp";
import e22Seed from "@assets/garden/e22-seed.webp";
import e22Sprout from "@assets/garden/e22-sprout.webp";
import e22Wither from "@assets/garden/e22-wither.webp";
import e23Half from "@assets/garden/e23-half.webp";
import e23Harvested from "@assets/garden/e23-harvested.webp";
import e23Ready from "@assets/garden/e23-ready.webp";
import e23Seed from "@assets/garden/e23-seed.webp";
import e23Sprout from "@assets/garden/e23-sprout.webp";
import e23Wither from "@assets/garden/e23-wither.webp";
import e24Half from "@assets/garden/e24-half.webp";
import e24Harvested from "@assets/garden/e24-harvested.webp";
import e24Ready from "@assets/garden/e24-ready.webp";
import e24Seed from "@assets/garden/e24-seed.webp";
import e24Sprout from "@assets/garden/e24-sprout.webp";
import e24Wither from "@assets/garden/e24-wither.webp";
import e25Half from "@assets/garden/e25-half.webp";
import e25Harvested from "@assets/garden/e25-harvested.webp";
import e25Ready from "@assets/garden/e25-ready.webp";
import e25Seed from "@assets/garden/e25-seed.webp";
import e25Sprout from "@assets/garden/e25-sprout.webp";
import e25Wither from "@assets/garden/e25-wither.webp";
import e26Half from "@assets/garden/e26-half.webp";
import e26Harvested from "@assets/garden/e26-harvested.webp";
import e26Ready from "@assets/garden/e26-ready.webp";
import e26Seed from "@assets/garden/e26-seed.webp";
import e26Sprout from "@assets/garden/e26-sprout.webp";
import e26Wither from "@assets/garden/e26-wither.webp";
import e27Half from "@assets/garden/e27-half.webp";
import e27Harvested from "@assets/garden/e27-harvested.webp";
import e27Ready from "@assets/garden/e27-ready.webp";
import e27Seed from "@assets/garden/e27-seed.webp";
import e27Sprout from "@assets/garden/e27-sprout.webp";
import e27Wither from "@assets/garden/e27-wither.webp";
import e28Half from "@assets/garden/e28-half.webp";
import e28Harvested from "@assets/garden/e28-harvested.webp";
import e28Ready from "@assets/garden/e28-ready.webp";
import e28Seed from "@assets/garden/e28-seed.webp";
import e28Sprout from "@assets/garden/e28-sprout.webp";
import e28Wither from "@assets/garden/e28-wither.webp";
import e29Half from "@assets/garden/e29-half.webp";
import e29Harvested from "@assets/garden/e29-harvested.webp";
import e29Ready from "@assets/garden/e29-ready.webp";
import e29Seed from "@assets/garden/e29-seed.webp";
import e29Sprout from "@assets/garden/e29-sprout.webp";
import e29Wither from "@assets/garden/e29-wither.webp";
import e30Half from "@assets/garden/e30-half.webp";
import e30Harvested from "@assets/garden/e30-harvested.webp";
import e30Ready from "@assets/garden/e30-ready.webp";
import e30Seed from "@assets/garden/e30-seed.webp";
import e30Sprout from "@assets/garden/e30-sprout.webp";
import e30Wither from "@assets/garden/e30-wither.webp";
import type { ImageRequireSource } from "react-native";

/** From seed to withered, by the code of the ritual act that pays the seed. */
export const RITUAL_PICTURES: Readonly<Record<string, readonly ImageRequireSource[]>> = {
  e03: [e03Seed, e03Sprout, e03Half, e03Ready, e03Harvested, e03Wither],
  e04: [e04Seed, e04Sprout, e04Half, e04Ready, e04Harvested, e04Wither],
  e05: [e05Seed, e05Sprout, e05Half, e05Ready, e05Harvested, e05Wither],
  e06: [e06Seed, e06Sprout, e06Half, e06Ready, e06Harvested, e06Wither],
  e07: [e07Seed, e07Sprout, e07Half, e07Ready, e07Harvested, e07Wither],
  e08: [e08Seed, e08Sprout, e08Half, e08Ready, e08Harvested, e08Wither],
  e09: [e09Seed, e09Sprout, e09Half, e09Ready, e09Harvested, e09Wither],
  e10: [e10Seed, e10Sprout, e10Half, e10Ready, e10Harvested, e10Wither],
  e11: [e11Seed, e11Sprout, e11Half, e11Ready, e11Harvested, e11Wither],
  e12: [e12Seed, e12Sprout, e12Half, e12Ready, e12Harvested, e12Wither],
  e13: [e13Seed, e13Sprout, e13Half, e13Ready, e13Harvested, e13Wither],
  e14: [e14Seed, e14Sprout, e14Half, e14Ready, e14Harvested, e14Wither],
  e15: [e15Seed, e15Sprout, e15Half, e15Ready, e15Harvested, e15Wither],
  e16: [e16Seed, e16Sprout, e16Half, e16Ready, e16Harvested, e16Wither],
  e17: [e17Seed, e17Sprout, e17Half, e17Ready, e17Harvested, e17Wither],
  e18: [e18Seed, e18Sprout, e18Half, e18Ready, e18Harvested, e18Wither],
  e19: [e19Seed, e19Sprout, e19Half, e19Ready, e19Harvested, e19Wither],
  e20: [e20Seed, e20Sprout, e20Half, e20Ready, e20Harvested, e20Wither],
  e21: [e21Seed, e21Sprout, e21Half, e21Ready, e21Harvested, e21Wither],
  e22: [e22Seed, e22Sprout, e22Half, e22Ready, e22Harvested, e22Wither],
  e23: [e23Seed, e23Sprout, e23Half, e23Ready, e23Harvested, e23Wither],
  e24: [e24Seed, e24Sprout, e24Half, e24Ready, e24Harvested, e24Wither],
  e25: [e25Seed, e25Sprout, e25Half, e25Ready, e25Harvested, e25Wither],
  e26: [e26Seed, e26Sprout, e26Half, e26Ready, e26Harvested, e26Wither],
  e27: [e27Seed, e27Sprout, e27Half, e27Ready, e27Harvested, e27Wither],
  e28: [e28Seed, e28Sprout, e28Half, e28Ready, e28Harvested, e28Wither],
  e29: [e29Seed, e29Sprout, e29Half, e29Ready, e29Harvested, e29Wither],
  e30: [e30Seed, e30Sprout, e30Half, e30Ready, e30Harvested, e30Wither],
};
