import type { ShellApp } from '#shell/port.ts';

/** Without menus of its own an application there has those of the program that draws its windows. */
export function installApplicationMenu(name: string, { menuBar, version }: Pick<ShellApp, 'menuBar' | 'version'>) {
  menuBar?.setAbout({ name, version });
  menuBar?.setMenus([
    {
      title: name,
      items: ['about', 'separator', 'services', 'separator', 'hide', 'hideOthers', 'showAll', 'separator', 'quit'],
    },
    'file',
    'edit',
    'view',
    'window',
  ]);
}
