import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { contactLinks } from './contact-links.ts';

/** Whether this build knows any way to give something, or to reach its makers. */
export const supportOffered = (): boolean =>
  [...Object.values(outsideAddresses.donations), ...Object.values(contactLinks())].some(Boolean);
