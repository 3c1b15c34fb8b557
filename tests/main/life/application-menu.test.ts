import { expect, test, vi } from 'vitest';
import { installApplicationMenu } from '#main/life/application-menu.ts';
import type { MenuBar } from '#shell/port.ts';

test('where the desktop shows the menus of an application, they and the about panel are its own', () => {
  const menuBar = { setMenus: vi.fn<MenuBar['setMenus']>(), setAbout: vi.fn<MenuBar['setAbout']>() };
  installApplicationMenu('Ondrelle', { version: '1.2.3', menuBar });
  expect(menuBar.setAbout).toHaveBeenCalledWith({ name: 'Ondrelle', version: '1.2.3' });
  const [own, ...standard] = menuBar.setMenus.mock.lastCall![0];
  expect(own).toMatchObject({ title: 'Ondrelle', items: expect.arrayContaining(['about', 'services', 'quit']) });
  expect(standard).toEqual(['file', 'edit', 'view', 'window']);
  // Other desktops have no such place.
  installApplicationMenu('Ondrelle', { version: '1.2.3' });
});
