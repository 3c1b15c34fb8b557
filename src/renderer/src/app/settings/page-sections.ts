/*
 * Tells for an address of the settings which sections stand there, how their code is loaded and
 * which texts lead the search to them. `sectionsOf` hands the entries of a page to `findPages` in
 * `search.ts`, which matches a query against them; `reachSetting` then looks for the `target` of a
 * field among the element ids of the document. Section components come through dynamic imports, so
 * reading this table loads none of them. Texts are kept as keys and translated during the search,
 * so a change of language needs nothing here.
 */
import type { ComponentType } from 'react';
import { usePythonRuntimeState } from '#page/features/python-runtime/python-runtime-state.ts';
import type { PlainKey } from '#page/i18n/index.ts';
import { useWatermark } from '#page/features/settings/privacy/watermark.ts';
import { useAnalyticsConsent } from '#page/lib/analytics-consent.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import type { PageAddress, SettingsAddress } from '#page/lib/pages/addresses.ts';
import { BUILT_IN_THEMES } from '#page/lib/theme/built-in.ts';
import { TRANSLATION_PROVIDERS } from '#shared/wire/translation-providers.ts';

/** A setting that the search offers by itself. */
export interface SettingsField {
  /**
   * Matched against a query together with `aliases` and `literals`: a hit on one of the three
   * finds this row, not just its page.
   */
  name: PlainKey;
  /** The element id of its row's title. */
  target: string;
  /** The one to go to while that row isn't there: a row above it that always is. */
  otherwise?: string;
  /** Other texts that find it. */
  aliases?: readonly PlainKey[];
  /** Names that are the same in every language. */
  literals?: readonly string[];
  /** The page that it is about: there is no such setting before there is that page. */
  about?: PageAddress;
  /** A hook: whether there can be this setting with the backend in use. Until that is known there can. */
  usePossible?: () => boolean;
}

/** A capability's share of a page. */
export interface SettingsSectionEntry {
  /**
   * A function, so that the import starts when it is called and not when the table is read. It
   * gives the component itself, taken out of its module.
   */
  load: () => Promise<ComponentType>;
  /**
   * A hit here leads to a row. A hit in `words` or in the section's own `literals` leads to the
   * page as a whole, and shows up only if no field of the page and no page below it was found.
   */
  fields?: readonly SettingsField[];
  /** Texts of the section that find its page in the search. */
  words?: readonly PlainKey[];
  /** Names on it that are the same in every language. */
  literals?: readonly string[];
  /** On a page of the backend's settings: it is of use without the backend, too. */
  withoutBackend?: boolean;
}

/**
 * True for a backend on this computer and also while `remote` isn't set yet, so a setting is
 * withdrawn only once the backend is known to be remote. It calls a hook, so it falls under
 * React's rules for hooks wherever it is used as `usePossible`.
 */
const useOwnBackend = () => !useBackendStatus().remote;

/** On the pages of what is kept, and of who may know. */
const historyRetention: SettingsSectionEntry = {
  // The same entry stands under `/settings/privacy` and `/settings/storage`. A query for its cap
  // therefore finds two pages, each with a field that points to `retention-cap`; a change here
  // shows on both.
  load: async () => (await import('#page/features/settings/privacy/history-retention.tsx')).HistoryRetention,
  fields: [
    { name: 'settings.history_retention_cap', target: 'retention-cap', aliases: ['settings.history_retention'] },
  ],
};

/** What stands on each page of the settings, from top to bottom. A section joins by one row of its page. */
export const settingsSections: { readonly [page in SettingsAddress]?: readonly SettingsSectionEntry[] } = {
  '/settings/general': [
    {
      // A query that fits only `settings.terminal_command` leaves the fields empty but still finds
      // the page, so `matchesOf` gives the general page without a row. One that fits
      // `settings.language` gives the row `language-label` instead.
      load: async () => (await import('#page/features/settings/general/general-settings.tsx')).GeneralSettings,
      fields: [
        { name: 'settings.language', target: 'language-label' },
        { name: 'settings.review_mode', target: 'review-mode-label', about: '/dub' },
      ],
      words: ['settings.terminal_command'],
    },
  ],
  '/settings/appearance': [
    {
      // The labels of the built-in themes belong to the theme field, not to the section, so typing
      // the name of a theme leads straight to `theme-label`. They are read from the list of
      // themes, and a theme added there can be found without a change here.
      load: async () => (await import('#page/features/settings/appearance/appearance-settings.tsx')).AppearanceSettings,
      fields: [
        {
          name: 'preferences.theme',
          target: 'theme-label',
          aliases: ['themeAppearance.light', 'themeAppearance.dark', 'themeAppearance.system', 'search.theme'],
          literals: BUILT_IN_THEMES.map(({ label }) => label),
        },
        { name: 'preferences.font', target: 'font-label', aliases: ['search.font'] },
        { name: 'preferences.ui_scale', target: 'scale-label', aliases: ['search.ui_scale'] },
        { name: 'themeAppearance.glass', target: 'glass-label' },
        { name: 'preferences.sidebar_expanded', target: 'sidebar-expanded-label' },
      ],
    },
  ],
  '/settings/models': [
    {
      // Words of this page don't reach the pages below it: `findOn` looks up each subpage by its
      // own address. When a query fits both, `matchesOf` names the closer finds and leaves this
      // page out.
      load: async () => (await import('#page/features/models/packs/performance-model-packs.tsx')).PerformanceModelPacks,
      words: ['search.models', 'models.pack_title'],
    },
    {
      load: async () =>
        (await import('#page/features/models/outside/voice-previews-settings.tsx')).VoicePreviewsSettings,
      fields: [{ name: 'models.voice_previews', target: 'voice-previews' }],
    },
    { load: async () => (await import('#page/features/models/families/family-index.tsx')).FamilyIndex },
    {
      load: async () => (await import('#page/features/settings/network/mirror-settings.tsx')).MirrorSettings,
      fields: [{ name: 'models.mirror_custom_url', target: 'mirror-custom', aliases: ['models.mirror_title'] }],
    },
  ],
  '/settings/models/tts': [
    {
      // Speech and recognition engines are two exports of one module, so the sections of both
      // pages share what is loaded for either.
      load: async () => (await import('#page/features/models/engines/engine-family-list.tsx')).SpeechEngines,
      words: ['search.tts', 'sidebarTools.tts'],
    },
  ],
  '/settings/models/asr': [
    {
      load: async () => (await import('#page/features/models/engines/engine-family-list.tsx')).RecognitionEngines,
      words: ['search.asr', 'sidebarTools.asr'],
    },
    {
      // The three `llmp` texts stand on the page of the language models, too, so a query for the
      // base URL finds both pages. Here they lead to the page; the row `asr-openai-compat-url` is
      // found by the title alone.
      load: async () =>
        (await import('#page/features/models/outside/asr-openai-compat-settings.tsx')).AsrOpenAiCompatSettings,
      fields: [{ name: 'settings.asr_compat_title', target: 'asr-openai-compat-url' }],
      words: ['settings.llmp_base_url', 'settings.llmp_model', 'settings.llmp_api_key'],
    },
  ],
  '/settings/models/dictation': [
    {
      load: async () => (await import('#page/features/models/engines/dictation-list.tsx')).DictationList,
      words: ['search.dictation', 'modelSettings.dictation_enabled'],
    },
    {
      // Has words but no field: a query for the demo opens the page without going to a row.
      load: async () => (await import('#page/components/dictation/dictation-demo.tsx')).DictationDemo,
      words: ['demo.dictation_title'],
    },
    {
      // Fields are filtered one by one, so a query that fits two of these names gives two matches
      // on the same page, in this order.
      load: async () => (await import('#page/features/dictation/settings/shortcut-settings.tsx')).ShortcutSettings,
      fields: [
        { name: 'capture.active_shortcut', target: 'dictation-shortcut' },
        { name: 'voicePanel.mode_label', target: 'dictation-mode' },
        { name: 'voicePanel.prompt_label', target: 'dictation-prompt' },
      ],
    },
    {
      // A query that fits both the title and the spoken punctuation gives one match, the row: the
      // words of a section add nothing once a field is found.
      load: async () =>
        (await import('#page/features/dictation/settings/dictation-cleanup-settings.tsx')).DictationCleanupSettings,
      fields: [{ name: 'dictation.spoken_punctuation', target: 'dictation-spoken-punctuation' }],
      words: ['dictation.cleanup_title'],
    },
    {
      // `target` has to equal the id in the loaded component. It is a plain string that the
      // compiler can't compare with it, so renaming the id there means changing it here, or
      // `reachSetting` waits for a row that never comes.
      load: async () => (await import('#page/features/dictation/settings/refinement-settings.tsx')).RefinementSettings,
      fields: [{ name: 'settings.llmskills_dictation_refinement_name', target: 'refine-auto' }],
    },
    {
      load: async () => (await import('#page/features/dictation/settings/aec-settings.tsx')).AecSettings,
      fields: [{ name: 'dictation.aec_row_title', target: 'dictation-aec' }],
      words: ['dictation.aec_title'],
    },
  ],
  '/settings/models/diarisation': [
    {
      load: async () => (await import('#page/features/models/engines/diarisation-settings.tsx')).DiarisationSettings,
      words: ['sidebarTools.diarisation', 'search.diarisation'],
    },
  ],
  '/settings/models/translation': [
    {
      load: async () =>
        (await import('#page/features/models/translation/translation-settings.tsx')).TranslationSettings,
      words: ['search.translation'],
    },
  ],
  '/settings/models/llm': [
    {
      // The alias makes the general title of the providers lead to the row `llm-provider`, while
      // the texts for address, model and key lead to the page.
      load: async () => (await import('#page/features/models/providers/llm-providers.tsx')).LlmProviders,
      fields: [{ name: 'settings.llmp_provider', target: 'llm-provider', aliases: ['settings.llm_providers'] }],
      words: [
        'search.llm',
        'sidebarTools.llm',
        'settings.llmp_base_url',
        'settings.llmp_model',
        'settings.llmp_api_key',
      ],
    },
    {
      load: async () => (await import('#page/features/models/providers/llm-skills.tsx')).LlmSkills,
      words: ['settings.llm_skills'],
    },
  ],
  '/settings/media': [
    {
      // These names are compared as they stand, without a translation. They belong to the section,
      // so a query for `yt-dlp` finds the page and no row.
      load: async () => (await import('#page/components/machine/media-tools.tsx')).MediaTools,
      words: ['search.media', 'settings.ffmpeg'],
      literals: ['FFprobe', 'yt-dlp'],
    },
  ],
  '/settings/pronunciation': [
    {
      load: async () => (await import('#page/features/settings/pause-fill/pause-fill-settings.tsx')).PauseFillSettings,
      fields: [{ name: 'pauseFill.room_tone', target: 'pause-fill', aliases: ['pauseFill.title'] }],
      words: ['search.pronunciation'],
    },
    {
      load: async () =>
        (await import('#page/features/settings/pronunciation/pronunciation-settings.tsx')).PronunciationSettings,
      fields: [
        { name: 'pronunciation.add', target: 'pronunciation-add', aliases: ['pronunciation.help'] },
        { name: 'pronunciation.test_label', target: 'pronunciation-test' },
        { name: 'pronunciation.backup_title', target: 'pronunciation-backup' },
      ],
      words: ['pronunciation.scope'],
    },
  ],
  '/settings/updates': [
    {
      // The last two rows may be missing, and `update-status` stands in for them. `reachSetting`
      // stops at the first moment it finds either id, preferring `target` if both are there.
      load: async () => (await import('#page/features/updates/settings/update-settings.tsx')).UpdateSettings,
      fields: [
        { name: 'updates.check_now', target: 'update-status' },
        { name: 'update.auto_download', target: 'update-auto-download', otherwise: 'update-status' },
        { name: 'update.channel', target: 'update-channel', otherwise: 'update-status' },
      ],
      words: ['search.updates', 'update.whats_new', 'updates.releases', 'updates.backup_line'],
    },
  ],
  '/settings/network': [
    {
      // `settings.ffmpeg` is also a word of `/settings/media`, so a query for it finds both pages.
      // Their order in the results comes from the list of pages given to `findPages`, not from
      // this table.
      load: async () => (await import('#page/features/settings/network/network-settings.tsx')).NetworkSettings,
      fields: [{ name: 'settings.proxy', target: 'network-proxy' }],
      words: ['search.network', 'settings.ffmpeg'],
    },
  ],
  '/settings/sharing': [
    {
      // The page is marked `ofBackend` in `pages.ts`, but this section is about reaching a remote
      // backend, so it has to stay of use while none answers.
      load: async () =>
        (await import('#page/features/remote-backend/remote-backend-settings.tsx')).RemoteBackendSettings,
      fields: [{ name: 'settings.remote_backend_title', target: 'remote-backend-url' }],
      withoutBackend: true,
      words: ['search.sharing', 'settings.remote_backend_url', 'settings.remote_backend_key'],
    },
    {
      load: async () => (await import('#page/features/settings/sharing/sharing-settings.tsx')).SharingSettings,
      fields: [{ name: 'network.share_on_network', target: 'sharing-lan', aliases: ['sharing.local_network'] }],
      words: ['network.pin'],
    },
    {
      // The fallback `sharing-lan` is the target of a field in the section before this one, so the
      // two have to stay on the same page. `usePossible` decides whether the port is offered at
      // all; `otherwise` helps when it is offered and its row isn't there.
      load: async () => (await import('#page/features/settings/sharing/sharing-ports.tsx')).SharingPorts,
      fields: [
        {
          name: 'sharing.lan_share_port',
          target: 'sharing-share-port',
          otherwise: 'sharing-lan',
          usePossible: useOwnBackend,
        },
      ],
      words: ['sharing.backend_port', 'sharing.ports_title', 'sharing.ui_port'],
    },
    {
      // No `otherwise` here: until the row has appeared, `reachSetting` keeps watching the
      // document, or stops when its caller lets go.
      load: async () => (await import('#page/features/settings/sharing/tailscale-settings.tsx')).TailscaleSettings,
      fields: [{ name: 'sharing.tailscale_title', target: 'sharing-tailscale', usePossible: useOwnBackend }],
    },
    {
      load: async () => (await import('#page/features/settings/mcp/client-voice-settings.tsx')).ClientVoiceSettings,
      fields: [{ name: 'settings.mcp_add_title', target: 'sharing-mcp-add', aliases: ['settings.mcp_title'] }],
    },
  ],
  '/settings/credentials': [
    {
      // The names of the translation providers come from the shared list, so a provider added
      // there is found here at once. They lead to the page, while `token-app` is reached only
      // through the name of its own field.
      load: async () =>
        (await import('#page/features/settings/credentials/credential-settings.tsx')).CredentialSettings,
      fields: [{ name: 'settings.hf_token_input', target: 'token-app' }],
      words: ['search.credentials', 'settings.translation_providers', 'settings.llmp_api_key'],
      literals: TRANSLATION_PROVIDERS.map(({ name }) => name),
    },
  ],
  '/settings/performance': [
    {
      load: async () =>
        (await import('#page/features/python-runtime/existing-python-settings.tsx')).ExistingPythonSettings,
      fields: [
        {
          name: 'settings.python_runtime_title',
          target: 'python-runtime',
          // Only a failed query withdraws the setting. While the state is still loading `isError`
          // is false, and the setting is offered.
          usePossible: () => !usePythonRuntimeState().isError,
        },
      ],
      words: ['search.performance', 'settings.python_runtime_path_title'],
    },
    {
      // Two similar keys lead to different places: `settings.compute_device_title` to the row
      // `compute-device`, `settings.compute_device` to the page, as long as no field fits the
      // query as well.
      load: async () => (await import('#page/features/performance/performance-settings.tsx')).PerformanceSettings,
      fields: [
        { name: 'setup.system_preflight', target: 'system-preflight-check' },
        { name: 'settings.compute_device_title', target: 'compute-device' },
        { name: 'settings.perf_torch_compile', target: 'torch-compile' },
        { name: 'settings.generate_budget_title', target: 'budget-gpu' },
        { name: 'videoExport.max_resolution', target: 'video-max-resolution-label' },
      ],
      words: [
        'videoExport.title',
        'videoExport.encoder',
        'performanceProfile.title',
        'settings.compute_device',
        'settings.gpu_report_title',
        'header.memory_management',
        'header.flush_caches',
        'header.unload_all_flush',
        'settings.offload_after_generation',
        'settings.gguf_resident',
        'engineSidebar.localDevice',
      ],
    },
  ],
  '/settings/account': [
    {
      // `account-sync` may be missing, and then the row of the features is shown. A query for the
      // devices takes the same way, as an alias of that field.
      load: async () => (await import('#page/features/cloud-sync/panel/account-settings.tsx')).AccountSettings,
      fields: [
        { name: 'account.features', target: 'account-features' },
        { name: 'account.sync', target: 'account-sync', otherwise: 'account-features', aliases: ['cloudsync.devices'] },
      ],
      words: ['search.account', 'account.sign_in'],
    },
  ],
  '/settings/usage': [
    {
      load: async () => (await import('#page/features/settings/usage/usage-settings.tsx')).UsageSettings,
      words: [
        'search.usage',
        'settings.usage_desc',
        'settings.usage_takes',
        'settings.usage_audio',
        'settings.usage_by_mode',
        'settings.usage_by_language',
      ],
    },
  ],
  '/settings/privacy': [
    {
      load: async () => (await import('#page/features/settings/privacy/privacy-settings.tsx')).PrivacySettings,
      fields: [
        { name: 'about.translator', target: 'privacy-translator' },
        {
          name: 'privacy.watermark_title',
          target: 'privacy-watermark',
          otherwise: 'privacy-translator',
          // Compared with `false` on purpose: without data the left side is `undefined`, and
          // `undefined !== false` keeps the setting on offer. Only an explicit `false` withdraws
          // it; a plain truth test would hide it during loading.
          usePossible: () => useWatermark().data?.audioseal_available !== false,
        },
        {
          name: 'privacy.analytics_title',
          target: 'privacy-analytics',
          otherwise: 'privacy-translator',
          // The same rule as for the watermark: no data yet counts as possible, `available: false`
          // doesn't.
          usePossible: () => useAnalyticsConsent().data?.available !== false,
        },
      ],
      words: ['search.privacy'],
    },
    historyRetention,
  ],
  '/settings/permissions': [
    {
      load: async () =>
        (await import('#page/features/settings/permissions/permissions-settings.tsx')).PermissionsSettings,
      fields: [{ name: 'permissions.microphone', target: 'permission-microphone' }],
      words: ['search.permissions', 'permissions.accessibility'],
    },
  ],
  '/settings/openapi': [
    {
      // `pages.ts` marks this page `fullHeight`, which counts on a single section that scrolls by
      // itself. A second entry here would break that.
      load: async () =>
        (await import('#page/features/settings/api-reference/api-reference-settings.tsx')).ApiReferenceSettings,
      words: ['search.openapi', 'openapi.copy_url', 'openapi.open_raw'],
    },
  ],
  '/settings/storage': [
    {
      // `settings.data_directory` is a field here and a word under `/settings/diagnostics`: one
      // query finds the row `data-directory` on this page and the other page as a whole.
      load: async () => (await import('#page/features/settings/storage/storage-folders.tsx')).StorageFolders,
      fields: [
        { name: 'settings.data_directory', target: 'data-directory' },
        { name: 'settings.storage_cat_hf_cache', target: 'models-directory' },
      ],
      words: ['search.storage'],
    },
    {
      load: async () => (await import('#page/features/settings/storage/storage-usage.tsx')).StorageUsage,
      words: ['settings.storage_usage', 'settings.storage_cat_temp'],
    },
    {
      // Shares its text with `/settings/updates`, so a query for the backup finds both pages.
      load: async () => (await import('#page/features/settings/storage/database-backup.tsx')).DatabaseBackup,
      words: ['updates.backup_line'],
    },
    historyRetention,
    {
      // Resetting and, below it, uninstalling remain of use on this `ofBackend` page while the
      // backend is away; the sections above them don't carry that mark.
      load: async () => (await import('#page/features/settings/storage/reset-settings.tsx')).ResetSettings,
      words: ['settings.reset'],
      withoutBackend: true,
    },
    {
      load: async () => (await import('#page/features/settings/storage/uninstall-settings.tsx')).UninstallSettings,
      words: ['settings.uninstall', 'settings.uninstall_body'],
      withoutBackend: true,
    },
  ],
  '/settings/diagnostics': [
    {
      load: async () => (await import('#page/features/settings/about/about-settings.tsx')).AboutSettings,
      words: [
        'search.diagnostics',
        'about.version',
        'about.platform',
        'about.compute_device',
        'about.app',
        'about.gpu_active',
        'about.ram',
        'about.python',
        'settings.data_directory',
        'settings.storage_child_outputs',
      ],
    },
    {
      load: async () => (await import('#page/features/settings/credits/model-credits.tsx')).ModelCredits,
      words: ['about.model_credits'],
    },
    {
      // The third section of the page, but the only one with rows to go to: a query for the
      // version or for the credits opens the page itself.
      load: async () => (await import('#page/features/settings/about/diagnostics-settings.tsx')).DiagnosticsSettings,
      fields: [
        { name: 'about.self_check', target: 'self-check', aliases: ['about.diagnostics'] },
        { name: 'about.save_bundle', target: 'save-bundle' },
      ],
      words: ['about.copy_diagnostics'],
    },
  ],
  '/settings/support': [
    {
      load: async () => (await import('#page/features/support/support-settings.tsx')).SupportSettings,
      words: ['search.support', 'contact.channels_label', 'support.sponsors_title', 'reportBug.label'],
    },
  ],
  '/settings/logs': [
    {
      // Another `fullHeight` page, so it keeps to one section.
      load: async () => (await import('#page/features/settings/logs/log-settings.tsx')).LogSettings,
      words: ['search.logs', 'crash.view'],
    },
  ],
};

/**
 * The table may lack an address, since its keys are optional. Such a page has no sections and the
 * search can still find it by its label, or by a page below it.
 */
export const sectionsOf = ({ to }: { to: SettingsAddress }): readonly SettingsSectionEntry[] =>
  settingsSections[to] ?? [];
