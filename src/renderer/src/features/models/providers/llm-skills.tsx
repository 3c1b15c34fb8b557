/*
 * Lists the tasks of the language model, each with a switch and a choice of provider. A row holds
 * no state of its own: it reports a change upwards, `changeSkill` sends it, and the list that
 * comes back is put in the cache, from which the rows are drawn again. All rows share one action,
 * so a change in one locks the controls of the others until it has ended, and a failure is told
 * once below the list.
 */
import { Sparkles } from 'lucide-react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { Toggle } from '#page/components/ui/toggle.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { keepAnswer } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { useLlmProviderCatalogue } from '#page/lib/llm/providers.ts';
import { useLlmSkills } from '#page/lib/llm/skills.ts';
import type { LlmProvider, LlmSkill } from '#shared/wire/language-models.ts';
import * as languageRoutes from '#shared/wire/routes/language-models.ts';

/**
 * A change carries one of the two fields, so flipping the switch sends nothing about the provider,
 * and choosing a provider sends nothing about the switch.
 */
type SkillChange = { enabled: boolean } | { provider_override: string };

/**
 * These answers are fetched anew after each change to a skill, since they would otherwise stay in
 * the cache as they were before it.
 */
const DEPENDENTS = [queryKeys.translationEngines, queryKeys.dictationRefinement, queryKeys.engines];

async function changeSkill({ id }: LlmSkill, change: SkillChange): Promise<void> {
  // The backend answers with the skills after the change, so the list needs no request of its own.
  // If this call is rejected, neither the cache nor the dependents are touched.
  const skills = await apiJson(languageRoutes.changeSkill, { path: { id }, json: change });
  await keepAnswer(queryKeys.llmSkills, skills);
  // Awaiting the invalidations keeps the action busy until the active queries among them have been
  // fetched again, so the controls are not released over old data.
  await Promise.all(DEPENDENTS.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
}

/** The tasks that the language model may be used for. */
export function LlmSkills() {
  const { t } = useTranslation();
  const skills = useLlmSkills();
  const catalogue = useLlmProviderCatalogue();
  const { run, busy, failure } = useOneAction();
  // The skills do not wait for the provider catalogue: until it is there, rows appear with an
  // empty provider list. A retry fetches both, whichever of them has failed.
  return (
    <SettingsSection title={t('settings.llm_skills')} icon={<Sparkles />}>
      <p className="px-4 py-3 text-xs text-muted-foreground">{t('settings.llmskills_desc')}</p>
      {(skills.isError || catalogue.isError) && (
        <SettingsRetry onRetry={() => Promise.all([skills.refetch(), catalogue.refetch()])} />
      )}
      {skills.isPending && !skills.isError && <SettingsRowsSkeleton label={t('common.loading')} rows={1} />}
      {skills.data?.skills.map((skill) => (
        <SkillRow
          key={skill.id}
          skill={skill}
          providers={catalogue.data?.providers ?? []}
          busy={busy}
          onChange={(change) => void run(() => changeSkill(skill, change))}
        />
      ))}
      {failure && (
        <Callout asRow tone="error" title={t('settings.llmskills_save_failed')}>
          {failure.reason}
        </Callout>
      )}
    </SettingsSection>
  );
}

interface SkillRowProps {
  skill: LlmSkill;
  providers: readonly LlmProvider[];
  busy: boolean;
  onChange: (change: SkillChange) => void;
}

/** The name that the backend gives for a text, or, for one that isn't known here, its own word made readable. */
const useSkillText = () => {
  const { t } = useTranslation();
  // The key comes from the backend and can't be checked against the known texts at compile time,
  // hence the cast. A key without a translation gives `defaultValue`.
  return (key: string, defaultValue: string) => t(key as `settings.${string}`, { defaultValue });
};

function SkillRow({ skill, providers, busy, onChange }: SkillRowProps) {
  const { t } = useTranslation();
  const text = useSkillText();
  const { id, name_key, description_key, enabled, ready, provider_override, provider_display_name } = skill;
  // The provider set for this skill is kept even when it is no longer configured; without that, no
  // toggle would be pressed for the current choice. With A configured, B not configured and B as
  // the override, both are offered.
  const choices = providers.filter((provider) => provider.configured || provider.id === provider_override);
  // The choices are locked while the skill is off, so it has to be switched on before its provider
  // can be changed.
  const choice = (key: string, label: string) => (
    <Toggle
      key={key}
      variant="outline"
      size="sm"
      pressed={(provider_override ?? '') === key}
      disabled={busy || !enabled}
      onPressedChange={() => onChange({ provider_override: key })}
    >
      {label}
    </Toggle>
  );
  // An id such as `fix_text` without a known name is titled "fix text". The readiness note appears
  // only for a skill that is on. The switch takes its accessible name from the element with the
  // row's id, so the two ids have to stay the same.
  return (
    <SettingsRow
      id={`skill-${id}`}
      title={text(name_key, id.replaceAll('_', ' '))}
      description={text(description_key, '')}
      below={
        <Disclosure size="xs" label={provider_display_name || t('settings.llmskills_use_active')}>
          <div className="flex flex-wrap gap-1.5 pt-2">
            {choice('', t('settings.llmskills_use_active'))}
            {choices.map(({ id: provider, display_name, local }) =>
              choice(provider, local ? `${display_name} (${t('settings.llmp_local_tag')})` : display_name),
            )}
          </div>
        </Disclosure>
      }
    >
      {enabled && (
        <span className="text-xs text-muted-foreground">
          {t(ready ? 'settings.llmskills_ready' : 'settings.llmskills_needs_setup')}
        </span>
      )}
      <Switch
        aria-labelledby={`skill-${id}`}
        checked={enabled}
        disabled={busy}
        onCheckedChange={(next) => onChange({ enabled: next })}
      />
    </SettingsRow>
  );
}
