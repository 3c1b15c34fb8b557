/*
 * Asks whether to open a project, with an extra button that saves an unsaved dub first. Confirming
 * calls onOpen directly, while the extra button calls it only after saveDubFirst has succeeded. A
 * failed save leaves the question standing with the error beneath it, unless the save was aborted.
 */
import { useMutation } from '@tanstack/react-query';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { saveDubFirst, useUnsavedDub } from '#page/lib/dubbing/saved-dubs.ts';
import type { ProjectKind } from '#page/lib/projects/open-project.ts';
import { QuestionInPlace } from './question-in-place.tsx';
import { Button } from './ui/button.tsx';

interface OpenProjectQuestionProps {
  name: string;
  kind: ProjectKind;
  busy: boolean;
  onOpen: () => void;
  onCancel: () => void;
  className?: string;
}

/** Asks before a saved project takes the place of what is being worked on. */
export function OpenProjectQuestion({ name, kind, busy, onOpen, onCancel, className }: OpenProjectQuestionProps) {
  const { t } = useTranslation();
  // The kind is that of the project to be opened, so saving is offered only when one dub would
  // replace another. The hook comes first in the expression on purpose of order: behind the
  // comparison it would be skipped for other kinds.
  const savable = useUnsavedDub() && kind === 'dub';
  // While this is pending the save button stays, even if savable turns false in the meantime, so
  // its busy state remains visible.
  const save = useMutation({ mutationFn: saveDubFirst });
  // Opening by the caller and a running save both count as busy for the whole question.
  const working = busy || save.isPending;
  return (
    <div className={className}>
      <QuestionInPlace
        question={t('projectActions.open', { name })}
        confirmLabel={t('common.confirm')}
        destructive={false}
        busy={working}
        onConfirm={onOpen}
        onCancel={onCancel}
      >
        {(savable || save.isPending) && (
          <Button
            variant="outline"
            disabled={working}
            aria-busy={save.isPending}
            onClick={() => save.mutate(undefined, { onSuccess: onOpen })}
          >
            {t('projectActions.save_first')}
          </Button>
        )}
      </QuestionInPlace>
      {save.isError && !isAbortError(save.error) && (
        <p role="alert" className="pt-2 wrap-anywhere text-destructive-foreground">
          {describeError(save.error)}
        </p>
      )}
    </div>
  );
}
