import { toast } from '#page/lib/toast.ts';
import { tr } from '#page/i18n/index.ts';

const TYPES = ['image/png', 'image/jpeg', 'image/webp'];
const LONGEST_BYTES = 5 * 1024 ** 2;

/** What a file chooser offers. */
export const PROFILE_IMAGE_ACCEPT = TYPES.join(',');

/** Whether a voice can have the picture; says so when not. */
export function acceptProfileImage({ type, size }: Blob): boolean {
  const fits = TYPES.includes(type) && size <= LONGEST_BYTES;
  if (!fits) toast.error(tr('profileIdentity.image_limit'));
  return fits;
}
