// @vitest-environment jsdom
import { cleanup, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { type CatalogFamily, useFormatterOf } from '#i18n';
import { spinnerMessages } from '#i18n/spinner';
import { timerMessages } from '#i18n/timer';
import { loadTexts, PortalLanguageProvider } from './portal-language-provider.tsx';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const simplified = { code: 'zh-CN', fullScreen: '全屏', save: '保存', close: '关闭' };
const traditional = { code: 'zh-TW', fullScreen: '全螢幕', save: '儲存', close: '關閉' };

test.each([
  ['zh-Hans-CN', simplified],
  ['zh-Hans-HK', simplified],
  ['zh-Hant', traditional],
  ['zh-Hant-TW', traditional],
])('a browser that prefers %s gets all texts of an app in that script', async (tag, { code, ...texts }) => {
  vi.spyOn(navigator, 'language', 'get').mockReturnValue(tag);
  for (const [family, fullScreen] of [
    [spinnerMessages, 'visibilityMenu.fullScreen'],
    [timerMessages, 'visibilityZoom.fullScreen'],
  ] as const) {
    await loadTexts(code, family);
    const wrapper = ({ children }: { children: ReactNode }) => (
      <PortalLanguageProvider texts={family}>{children}</PortalLanguageProvider>
    );
    const { formatMessage } = renderHook(useFormatterOf<CatalogFamily>, { wrapper }).result.current;
    const ids = { fullScreen, save: 'tavlo.button.save', close: 'button.close' };
    expect(document.documentElement.lang).toBe(code);
    expect(Object.fromEntries(Object.entries(ids).map(([name, id]) => [name, formatMessage({ id })]))).toEqual(texts);
  }
});
