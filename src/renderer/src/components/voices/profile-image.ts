/*
 * Decides whether an image may become a portrait, going from cheap checks to costly ones: bytes,
 * type and dimensions, then a full decoding. The first fault found is shown as a toast.
 */
import { isTooLarge, pictureSize } from '#shared/utils/picture-size.ts';
import { toast } from '#page/lib/toast.ts';
import { tr } from '#page/i18n/index.ts';

const TYPES = ['image/png', 'image/jpeg', 'image/webp'];
const LONGEST_BYTES = 5 * 1024 ** 2;

/** What a file chooser offers. */
export const PROFILE_IMAGE_ACCEPT = TYPES.join(',');

async function faultOf(image: Blob) {
  if (image.size > LONGEST_BYTES) return 'profileIdentity.image_limit';
  try {
    // An unlisted type gives false here, so it ends in the same message as unreadable dimensions.
    const size = TYPES.includes(image.type) && pictureSize(new Uint8Array(await image.arrayBuffer()));
    if (!size) return 'profileIdentity.image_unreadable';
    if (isTooLarge(size)) return 'profileIdentity.image_points';
    // Decoding finds damage that the dimensions don't show; the bitmap itself isn't needed and is
    // released.
    (await createImageBitmap(image)).close();
    return null;
  } catch {
    return 'profileIdentity.image_unreadable';
  }
}

/** Whether a voice can have the picture; says so when not. */
export async function acceptProfileImage(image: Blob): Promise<boolean> {
  const fault = await faultOf(image);
  if (fault) toast.error(tr(fault), { id: 'profile-image' });
  return fault === null;
}
