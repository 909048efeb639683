import { createRoot } from 'react-dom/client';
import { RtlProvider } from '#design';
import { FormatterProvider } from '#i18n';
import messages from '../../i18n/revealer/en.json';
import { RevealerApp } from './app/revealer-app.tsx';

createRoot(document.querySelector('#root')!).render(
  <FormatterProvider locale="en" messages={messages}>
    <RtlProvider>
      <RevealerApp />
    </RtlProvider>
  </FormatterProvider>,
);
