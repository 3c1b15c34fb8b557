import { Field as BaseField } from '@base-ui/react/field';
import { CircleAlert } from 'lucide-react';
import type { Ref } from 'react';
import { cn } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';
import { Textarea } from './textarea.tsx';

/** Label above, control, then the hint or, in its place, what is wrong. */
export function Field({ className, ...props }: Styled<BaseField.Root.Props>) {
  return (
    <BaseField.Root
      data-slot="field"
      className={cn(
        'grid grid-cols-[minmax(0,1fr)] content-start gap-1.5 has-data-[slot=field-error]:[&>[data-slot=field-hint]]:hidden',
        className,
      )}
      {...props}
    />
  );
}

export function FieldLabel({ className, ...props }: Styled<BaseField.Label.Props>) {
  return <BaseField.Label data-slot="field-label" className={cn('w-fit text-sm font-medium', className)} {...props} />;
}

/** A text of several lines that the field's label, hint and state belong to. */
export function FieldTextarea({
  ref,
  rows,
  ...props
}: Omit<BaseField.Control.Props, 'render' | 'ref'> & { ref?: Ref<HTMLTextAreaElement>; rows?: number }) {
  return <BaseField.Control {...props} render={<Textarea ref={ref} rows={rows} />} />;
}

export function FieldHint({ className, ...props }: Styled<BaseField.Description.Props>) {
  return (
    <BaseField.Description
      data-slot="field-hint"
      className={cn('text-xs text-muted-foreground', className)}
      {...props}
    />
  );
}

/** Says what to do. Shown while the field is invalid, or always with `match`. */
export function FieldError({ className, children, ...props }: Styled<BaseField.Error.Props>) {
  return (
    <BaseField.Error
      data-slot="field-error"
      className={cn('flex items-start gap-1 text-xs text-destructive-foreground', className)}
      {...props}
    >
      <CircleAlert className="mt-px size-3.5" />
      <span className="min-w-0">{children}</span>
    </BaseField.Error>
  );
}
