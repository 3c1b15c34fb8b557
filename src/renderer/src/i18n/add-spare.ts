import { BUNDLE, i18n } from './runtime.ts';
import * as spare from './spare.ts';

// Silent: no component shows any of them, so none has to be drawn again.
i18n.addResourceBundle('en', BUNDLE, { ...spare }, true, false, { silent: true });
