import { Emitter, type MicroAppName } from '#common';
import type { Answering, TimerPlugins } from '#platform/panel/plugins';
import { device, kept } from './device.ts';

export interface Teacher {
  id: string;
  name: string;
}

export const teachers: readonly Teacher[] = [
  { id: 'anna', name: 'Anna Berg' },
  { id: 'omar', name: 'Omar Haddad' },
  { id: 'li', name: '李 Mei' },
];

interface Accounts {
  /** Empty if no teacher is signed in. */
  signedIn: string;
  /** JSON texts, by teacher and app. */
  preferences: Readonly<Record<string, string>>;
}

/** The panel's account service: it knows who is signed in, and stores what each app keeps for her. */
export class AccountService extends Emitter<{ signIn: []; signOut: [] }> {
  readonly store = kept<Accounts>('accounts', { signedIn: '', preferences: {} });
  /** Whether all reads and writes fail, as without a connection. */
  isFailing = false;
  /** Whether reads and writes are never answered, as when the service hangs. */
  isSilent = false;
  /** Whether it can't tell who is signed in. */
  hidesNames = false;

  get teacher(): Teacher | undefined {
    return teachers.find(({ id }) => id === this.store.getState().signedIn);
  }

  signIn(id: string): void {
    this.store.setState({ signedIn: id });
    this.emit('signIn');
  }

  signOut(): void {
    this.store.setState({ signedIn: '' });
    this.emit('signOut');
  }

  preferenceOf(app: MicroAppName): string | undefined {
    const { preferences, signedIn } = this.store.getState();
    return preferences[`${signedIn}/${app}`];
  }

  answers(app: MicroAppName): Answering<TimerPlugins['IdentityAPI'], string> {
    const beInTrouble = async () => {
      if (this.isSilent) await new Promise(() => {});
      if (this.isFailing) throw new Error('The account service does not answer');
    };
    return {
      isIDPSupported: () => ({ isIDPSupported: device.getState().isIDPSupported }),
      isUserLoggedIn: () => (this.teacher ? { json: JSON.stringify(this.teacher) } : {}),
      getPreference: async () => {
        await beInTrouble();
        return { json: this.preferenceOf(app) ?? '' };
      },
      updatePreference: async ({ json }) => {
        await beInTrouble();
        const { signedIn, preferences } = this.store.getState();
        if (!signedIn) return {};
        // Merging the two makes sure that the stored value always stays a record.
        const stored = { ...JSON.parse(preferences[`${signedIn}/${app}`] ?? '{}'), ...JSON.parse(json) };
        const text = JSON.stringify(stored);
        this.store.setState({ preferences: { ...preferences, [`${signedIn}/${app}`]: text } });
        return { json: text };
      },
      getTargetDevice: () => ({ targetDevice: device.getState().targetDevice }),
      getUserPreference: () => {
        if (this.hidesNames) throw new Error('The profile can not be read');
        return { json: JSON.stringify({ AVATAR_NAME: this.teacher?.name ?? '' }) };
      },
      toSignOutPage: () => {
        this.signOut();
        return {};
      },
      toAccountInfoPage: () => {
        alert(this.teacher ? `The account of ${this.teacher.name}` : 'Nobody is signed in');
        return {};
      },
    };
  }
}
