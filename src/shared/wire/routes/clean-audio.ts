import { upload } from '../fields.ts';
import { type Bytes, gives, route } from '../route.ts';

/** The name of the answer stands in `CLEAN_NAME_HEADER`. */
export const clean = route('POST /clean-audio', {
  summary: 'Cut silence away and even out a recording',
  guests: true,
  form: { audio: upload },
  gives: gives<Bytes>(),
});
