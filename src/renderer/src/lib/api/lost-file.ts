import { tr } from '../../i18n/index.ts';
import { ApiError } from './api-error.ts';

/** As the backend answers for a file that it can't read. */
const UNREADABLE = 422;

/** A file has gone or changed since it was chosen: the browser reads nothing of it any more. */
export class LostFileError extends ApiError {
  constructor() {
    super(UNREADABLE, tr('tts_errors.file_lost'));
  }
}

/** All of a file that somebody chose. */
export async function readChosen(file: Blob): Promise<ArrayBuffer> {
  try {
    return await file.arrayBuffer();
  } catch {
    throw new LostFileError();
  }
}

/** Tries the files in a request that failed: the browser doesn't tell one that it can't read from a silent backend. */
export async function holdsLostFile(body: BodyInit | null | undefined): Promise<boolean> {
  const parts = body instanceof FormData ? [...body.values()] : [body];
  const files = parts.filter((part) => part instanceof Blob);
  const reads = await Promise.allSettled(files.map((file) => file.slice(0, 1).arrayBuffer()));
  return reads.some(({ status }) => status === 'rejected');
}
