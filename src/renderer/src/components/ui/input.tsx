import { Input as BaseInput } from '@base-ui/react/input';
import { cn } from '#page/lib/cn.ts';
import type { Styled } from './styled.ts';
import { useFocused } from './use-focused.ts';

/** The look that every typed field shares. Focus is drawn on the field's own edge. */
export const fieldLook = [
  'w-full min-w-0 rounded-md border border-(--field-edge) bg-(--field-ground) px-2.5 text-sm transition-colors',
  'placeholder:text-placeholder focus-visible:-outline-offset-1',
  'disabled:pointer-events-none disabled:cursor-not-allowed disabled:opacity-50 aria-disabled:opacity-50',
  'aria-invalid:border-destructive aria-invalid:focus-visible:outline-destructive',
  'data-invalid:border-destructive data-invalid:focus-visible:outline-destructive',
];

/** Somebody who is writing when a field gets locked keeps their place in it. */
export function useFieldLock<Focus, Blur>({
  disabled = false,
  readOnly = false,
  ...handlers
}: Parameters<typeof useFocused<Focus, Blur>>[0] & { disabled?: boolean | undefined; readOnly?: boolean | undefined }) {
  const [focused, watched] = useFocused(handlers);
  const waits = disabled && focused;
  return {
    ...watched,
    disabled: disabled && !focused,
    readOnly: readOnly || waits,
    'aria-disabled': waits || undefined,
  };
}

export function Input({ className, ...props }: Styled<BaseInput.Props>) {
  return (
    <BaseInput data-slot="input" className={cn(fieldLook, 'h-8', className)} {...props} {...useFieldLock(props)} />
  );
}
