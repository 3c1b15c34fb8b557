import { cn } from '#page/lib/cn.ts';
import { Input } from './input.tsx';

/** For what machines read: addresses, keys, names of models. Nobody corrects, remembers or fills in anything there. */
export function CodeInput({ secret = false, className, ...props }: Parameters<typeof Input>[0] & { secret?: boolean }) {
  return (
    <Input
      dir="ltr"
      type={secret ? 'password' : 'text'}
      autoComplete="off"
      spellCheck={false}
      className={cn(!secret && 'font-mono', className)}
      {...props}
    />
  );
}
