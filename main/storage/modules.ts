import { SecureStorage } from './secure-storage.ts';

export class SignInStorage extends SecureStorage {
  storageFilePath(): string {
    return 'sign-in-storage.data';
  }
}

export class UserProfileStorage extends SecureStorage {
  storageFilePath(): string {
    return 'user-profile-storage.data';
  }
}

export class EngagementStorage extends SecureStorage {
  storageFilePath(): string {
    return 'engagement-storage.data';
  }
}

export class MenuLayoutStorage extends SecureStorage {
  storageFilePath(): string {
    return 'menu-layout-storage.data';
  }
}

export class WidgetSettingsStorage extends SecureStorage {
  storageFilePath(): string {
    return 'widget-settings-storage.data';
  }
}

export class AppUpdateStorage extends SecureStorage {
  storageFilePath(): string {
    return 'app-update-storage.data';
  }
}
