import type { Translate } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { reasonOf } from '#shared/utils/known-failure.ts';

/** Why the data folder could not be chosen or moved. Whatever has no text of its own has left everything as it was. */
export const relocationError = (t: Translate, error: unknown): string =>
  reasonOf(error) ? describeError(error) : t('settings.data_move_error');
