import { createRoot } from 'react-dom/client';
import { RtlProvider } from '#design';
import { FormatterProvider } from '#i18n';
import messages from '../../i18n/spotlight/en.json';
import { SpotlightApp } from './app/spotlight-app.tsx';

createRoot(document.querySelector('#root')!).render(
  <FormatterProvider locale="en" messages={messages}>
    <RtlProvider>
      <SpotlightApp />
    </RtlProvider>
  </FormatterProvider>,
);
