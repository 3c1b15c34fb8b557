/*
 * Shows one recipe as a code block that can be copied and, when the recipe describes a download,
 * saved as a file. A recipe that transcribes also gets a notice with a link to the model settings
 * while a model is missing.
 */
import { Download } from 'lucide-react';
import { CodeBlock } from '#page/components/code-block.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { saveLocalFile } from '#page/lib/files/save.ts';
import { tellSaveFailure } from '#page/lib/files/tell-saved.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { toast } from '#page/lib/toast.ts';
import { useMissingModel } from '#page/lib/transcripts/missing-model.ts';
import type { Recipe } from '../setups/setup.ts';

/** One recipe, to be copied or saved. */
export function RecipeBlock({ recipe: { title, hint, text, transcribes, download } }: { recipe: Recipe }) {
  const { t } = useTranslation();
  // Called for every recipe, since a hook can't be skipped; false stands for recipes that don't
  // transcribe.
  const missingModel = useMissingModel(transcribes ?? false);
  // The hint stays in front of the notice. With null or undefined here, the block falls back to
  // the hint alone.
  const description = missingModel && (
    <>
      {hint} {missingModel}{' '}
      <Button variant="link" className="text-xs" render={<PageLink to="/settings/models/asr" />}>
        {t('transcriptions.better_model')}
      </Button>
    </>
  );
  // Only the display is trimmed: a text of "a" and a line break is shown as "a" but copied and
  // saved with the break.
  return (
    <CodeBlock
      title={title}
      description={description ?? hint}
      code={text.trimEnd()}
      copied={text}
      actions={download && <SaveRecipe text={text} {...download} />}
    />
  );
}

function SaveRecipe({ text, file, type }: { text: string; file: string; type: string }) {
  const { t } = useTranslation();
  // busy disables the button during a save, so a second click can't open another one.
  const { run, busy: saving } = useOneAction();

  async function save() {
    try {
      // A cancelled save ends without any message, because neither success nor failure would be
      // true. Errors are caught here and told to the user rather than passed on to run.
      const { canceled } = await saveLocalFile(new Blob([text], { type }), file);
      if (!canceled) toast.success(t('common.saved'));
    } catch (error) {
      tellSaveFailure(error);
    }
  }
  return (
    <Button variant="outline" size="sm" disabled={saving} aria-busy={saving} onClick={() => void run(save)}>
      {saving ? <Spinner /> : <Download aria-hidden />}
      {t('clone.download')}
    </Button>
  );
}
