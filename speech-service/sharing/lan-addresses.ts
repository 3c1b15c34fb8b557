import { networkInterfaces } from 'node:os';

/** Given by a computer to itself when nobody gave it a proper one: other devices don't find it there. */
const SELF_GIVEN = '169.254.';

/** Where devices of the same network find this computer. */
export const lanAddresses = () =>
  Object.values(networkInterfaces())
    .flatMap((addresses = []) => addresses)
    .filter(({ family, internal, address }) => family === 'IPv4' && !internal && !address.startsWith(SELF_GIVEN))
    .map(({ address }) => address);
