/*
 * Shows the outcome of a model listing as one line of status text and a scrolling set of small
 * buttons labelled with the model names. It holds no state: the chosen name comes in from the
 * caller and a press goes back through `onChoose`, so the highlight moves once the caller passes
 * the new name.
 */
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { ProviderCheck } from '#shared/wire/language-models.ts';

interface ModelNamesProps {
  listing: ProviderCheck;
  /**
   * Compared with the listed names as an exact string, so a typed name with a stray space
   * highlights none.
   */
  chosen: string;
  disabled: boolean;
  onChoose: (model: string) => void;
}

/** The models that a provider offers; a press takes one. */
export function ModelNames({ listing: { models = [], truncated }, chosen, disabled, onChoose }: ModelNamesProps) {
  const { t } = useTranslation();
  return (
    <div className="grid gap-2">
      <output className="text-xs text-muted-foreground">
        {truncated ? t('settings.llmp_models_truncated') : t('settings.llmp_models_loaded', { count: models.length })}
      </output>
      <div className="-m-1 flex max-h-48 flex-wrap gap-1.5 overflow-y-auto p-1">
        {models.map((name) => (
          <Button
            key={name}
            variant={name === chosen ? 'secondary' : 'outline'}
            size="xs"
            disabled={disabled}
            onClick={() => onChoose(name)}
          >
            <bdi>{name}</bdi>
          </Button>
        ))}
      </div>
    </div>
  );
}
