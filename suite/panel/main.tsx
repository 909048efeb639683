import { createRoot } from 'react-dom/client';
import { spinnerMessages } from '#i18n/spinner';
import { loadTexts, PortalLanguageProvider } from '#webcommon';
import { PanelScreen } from './panel-screen.tsx';
import { AccountService } from './program/accounts.ts';
import { VoiceAssistant } from './program/assistant.ts';
import { Program } from './program/program.ts';
import './panel.css';

const accounts = new AccountService();
const assistant = new VoiceAssistant();
const programs = {
  Spinner: new Program('Spinner', accounts, assistant),
  Timer: new Program('Timer', accounts, assistant),
};
for (const program of Object.values(programs)) {
  program.onTouch = (id) => {
    for (const other of Object.values(programs)) other.touchOutside(other === program ? id : undefined);
  };
}
await loadTexts('en', spinnerMessages);
createRoot(document.getElementById('root')!).render(
  <PortalLanguageProvider locale="en" texts={spinnerMessages}>
    <PanelScreen programs={programs} accounts={accounts} assistant={assistant} />
  </PortalLanguageProvider>,
);
