import { cn } from '#page/lib/cn.ts';
import { isolate } from '#page/lib/format/isolate.ts';
import { Input } from './input.tsx';

/** For what machines read: addresses, keys, names of models. Nobody corrects, remembers or fills in anything there. */
export function CodeInput({
  secret = false,
  className,
  placeholder,
  ...props
}: Parameters<typeof Input>[0] & { secret?: boolean }) {
  return (
    <Input
      dir="ltr"
      type={secret ? 'password' : 'text'}
      autoComplete="off"
      spellCheck={false}
      // An invitation in words runs as the page does, whatever is typed here.
      placeholder={placeholder && isolate(placeholder)}
      className={cn(!secret && 'font-mono', className)}
      {...props}
    />
  );
}
