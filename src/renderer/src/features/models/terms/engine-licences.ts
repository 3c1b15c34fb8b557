/*
 * Lists the engines that have licence terms of their own, with the translation keys and links
 * their dialog shows, and decides whether an engine still needs acceptance. The keys of the table
 * are also the type of the ids that the dialog takes, so an engine added here can be asked about
 * without further changes to that type.
 */
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import type { PlainKey } from '#page/i18n/index.ts';
import { POCKET_ENGINE, SUPERTONIC_ENGINE } from '#shared/utils/models-and-engines.ts';

interface EngineTerms {
  title: PlainKey;
  intro: PlainKey;
  /**
   * The dialog uses `heading` as the React key, so no two sections of one engine may share it.
   */
  sections: readonly { heading: PlainKey; text: PlainKey; link: PlainKey; href: string }[];
  footer: PlainKey;
  accepted: PlainKey;
}

/**
 * The links are built on these hosts when the module loads, so another host is set in the shared
 * configuration.
 */
const { codeHost, modelHub } = outsideAddresses;

/** Engines that come with terms of their own, for the program and for its models. */
export const LICENSES = {
  [SUPERTONIC_ENGINE]: {
    title: 'license.title',
    intro: 'license.intro',
    sections: [
      {
        heading: 'license.sdk_heading',
        text: 'license.sdk_desc',
        link: 'license.read_mit',
        href: `${codeHost}/supertone-inc/supertonic/blob/main/LICENSE`,
      },
      {
        heading: 'license.model_heading',
        text: 'license.model_desc',
        link: 'license.read_openrail',
        href: `${modelHub}/Supertone/supertonic-3/blob/main/LICENSE`,
      },
    ],
    footer: 'license.footer',
    accepted: 'license.accepted_toast',
  },
  [POCKET_ENGINE]: {
    title: 'license.pockettts_title',
    intro: 'license.pockettts_intro',
    sections: [
      {
        heading: 'license.sdk_heading',
        text: 'license.pockettts_sdk_desc',
        link: 'license.read_mit',
        href: `${codeHost}/kyutai-labs/pocket-tts/blob/main/LICENSE`,
      },
      {
        heading: 'license.pockettts_model_heading',
        text: 'license.pockettts_model_desc',
        link: 'license.read_cc_by',
        href: `${modelHub}/kyutai/pocket-tts`,
      },
      {
        heading: 'license.gate_heading',
        text: 'license.gate_desc',
        link: 'license.review_access_conditions',
        href: `${modelHub}/kyutai/pocket-tts`,
      },
    ],
    footer: 'license.pockettts_footer',
    accepted: 'license.pockettts_accepted_toast',
  },
} as const satisfies Record<string, EngineTerms>;

export type LicensedEngine = keyof typeof LICENSES;

/** The engine, if its terms still have to be accepted before it can run. */
export function licensedEngine(id: string, required: unknown, accepted: unknown): LicensedEngine | undefined {
  // Only an own key counts, so an id such as `toString` finds nothing. Both flags are compared
  // strictly: a `required` that is missing asks for nothing, while an `accepted` that is missing
  // still asks.
  return Object.hasOwn(LICENSES, id) && required === true && accepted !== true ? (id as LicensedEngine) : undefined;
}
