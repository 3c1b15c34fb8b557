import { Toolbar as BaseToolbar } from '@base-ui/react/toolbar';
import { cn } from '#page/lib/cn.ts';
import { Button, type ButtonProps } from './button.tsx';
import { MenuTrigger } from './menu.tsx';
import type { Styled } from './styled.ts';
import { useFocused } from './use-focused.ts';

/** Quiet tools in a row: one stop for Tab, in which the arrows move. */
export function Toolbar({ className, ...props }: Styled<BaseToolbar.Root.Props>) {
  return <BaseToolbar.Root data-slot="toolbar" className={cn('flex flex-wrap gap-0.5', className)} {...props} />;
}

interface ToolbarButtonProps extends Styled<Omit<BaseToolbar.Button.Props, 'render'>> {
  size?: ButtonProps['size'];
  /** It opens the menu that it stands in. */
  menu?: boolean;
}

export function ToolbarButton({ className, size = 'sm', menu = false, ...props }: ToolbarButtonProps) {
  // The arrows pass over what is disabled, but one whose press has disabled it keeps the focus.
  const [focused, watched] = useFocused(props);
  const look = (
    <Button
      variant="ghost"
      size={size}
      className={cn('text-muted-foreground hover:text-foreground aria-disabled:opacity-50', className)}
    />
  );
  return (
    <BaseToolbar.Button
      focusableWhenDisabled={focused}
      render={menu ? <MenuTrigger render={look} /> : look}
      {...props}
      {...watched}
    />
  );
}
