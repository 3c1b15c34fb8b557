import { toast } from '#page/lib/toast.ts';
import { tr } from '#page/i18n/index.ts';

const TYPES = ['image/png', 'image/jpeg', 'image/webp'];
const LONGEST_BYTES = 5 * 1024 ** 2;

/** What a file chooser offers. */
export const PROFILE_IMAGE_ACCEPT = TYPES.join(',');

const isWhole = (image: Blob) =>
  createImageBitmap(image).then(
    (picture) => (picture.close(), true),
    () => false,
  );

/** Whether a voice can have the picture; says so when not. */
export async function acceptProfileImage(image: Blob): Promise<boolean> {
  const fits = image.size <= LONGEST_BYTES;
  const accepted = fits && TYPES.includes(image.type) && (await isWhole(image));
  if (!accepted)
    toast.error(tr(fits ? 'profileIdentity.image_unreadable' : 'profileIdentity.image_limit'), { id: 'profile-image' });
  return accepted;
}
