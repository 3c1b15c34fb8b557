import * as v from 'valibot';
import { refusalDetail } from '../api/api-error.ts';

const refusal = v.object({ error: v.literal('model_not_downloaded'), repo_id: v.optional(v.string()) });

/** Of work that was refused because its model isn't downloaded; null after any other failure. */
export const missingModelOf = (error: unknown) => refusalDetail(error, refusal);
