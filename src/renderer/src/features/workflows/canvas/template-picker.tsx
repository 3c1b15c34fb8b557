/*
 * Shows the workflow templates in a dialog, grouped under headings, and hands the caller a new
 * workflow when a card is clicked. The groups are built anew from the translations on each render,
 * and the one for calls is dropped where the app has no calls page. The dialog holds no state:
 * whether it is open belongs to the caller, who is told of each change through `onOpenChange`.
 */
import { useId } from 'react';
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#page/components/ui/dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { WorkflowDocument } from '../document/workflow.ts';
import { workflowTemplates, type WorkflowTemplate } from './templates.ts';

interface WorkflowTemplatePickerProps {
  open: boolean;
  /**
   * Called with false after a pick as well as when the dialog asks to close, so the caller needs
   * no closing of its own in `onPick`.
   */
  onOpenChange: (open: boolean) => void;
  /** With the place of the step to begin with. */
  onPick: (workflow: WorkflowDocument, selected: number) => void;
}

export function WorkflowTemplatePicker({ open, onOpenChange, onPick }: WorkflowTemplatePickerProps) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  // A call is made on the page for calls.
  const groups = workflowTemplates(t).filter(({ id }) => id !== 'calls' || hasPage('/calls'));
  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent className="sm:max-w-2xl">
        <DialogHeader>
          <DialogTitle>{t('workflows.template_title')}</DialogTitle>
          <DialogDescription>{t('workflows.template_hint')}</DialogDescription>
        </DialogHeader>
        {groups.map(({ id, name, templates }) => (
          <section key={id} aria-label={name} className="grid gap-2">
            <h3 className="font-medium text-muted-foreground">{name}</h3>
            <div className="grid grid-cols-[repeat(auto-fill,minmax(min(12rem,100%),1fr))] gap-2">
              {templates.map((template) => (
                <TemplateCard
                  key={template.id}
                  template={template}
                  onPick={() => {
                    // The document is made only now, by the click, so cards that are merely shown
                    // create nothing. The caller gets it before it is told to close the dialog.
                    onPick(template.create(), template.selected);
                    onOpenChange(false);
                  }}
                />
              ))}
            </div>
          </section>
        ))}
      </DialogContent>
    </Dialog>
  );
}

/**
 * The whole card is one button. Its `aria-label` takes the place of the text inside as the
 * accessible name, so the description is tied to it separately through `aria-describedby`.
 */
function TemplateCard({ template, onPick }: { template: WorkflowTemplate; onPick: () => void }) {
  const { icon: Icon, name, description } = template;
  // Several cards show at once, and each needs an id of its own for that link.
  const id = useId();
  return (
    <button
      type="button"
      aria-label={name}
      aria-describedby={id}
      className="flex cursor-default items-start gap-2.5 rounded-md border px-3 py-2.5 text-start transition-colors select-none hover:bg-muted active:bg-secondary"
      onClick={onPick}
    >
      <Icon className="mt-0.5 text-icon-muted" />
      <span className="grid gap-0.5">
        <span className="font-semibold">{name}</span>
        <span id={id} className="text-xs text-muted-foreground">
          {description}
        </span>
      </span>
    </button>
  );
}
