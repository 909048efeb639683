/*
 * Answers three GraphQL endpoints: a user's profile and app preferences, her interest in an app,
 * and a configuration that needs no account. Each handler checks the caller's key, then the
 * account where one is needed, and hands a schema and its context to `answerGraphql`, which runs
 * the chosen fields. The fields may return more than was asked for, because `answerGraphql` keeps
 * just the selection. Reads use `file.records`, and writes go through `file.change`.
 */
import { requireAccount, requireKey } from '../identity/visitor.ts';
import type { User } from '../records.ts';
import type { Handler, Services } from '../services.ts';
import { pictureAddress } from '../web/pictures.ts';
import { type Args, answerGraphql, JsonValue, type Schema } from './graphql.ts';
import { EnumValue } from './graphql-document.ts';
import { membershipsOf } from './organizations.ts';

interface Caller {
  user: User;
  services: Services;
}

/** The account's profile and the data that its apps store there. */
export const profileGraphql: Handler = async (call, services) => {
  requireKey(call, services, 'app', 'web', 'timer', 'spinner');
  // The account is looked up before `answerGraphql` starts, so an error from `requireAccount`
  // rejects the handler instead of becoming an answer with status 200 and `errors`.
  return answerGraphql(call, profile, { user: await requireAccount(call, services), services });
};

export const suiteGraphql: Handler = async (call, services) => {
  requireKey(call, services, 'app');
  return answerGraphql(call, suite, { user: await requireAccount(call, services), services });
};

export const publicGraphql: Handler = (call, services) => {
  requireKey(call, services, 'app');
  return answerGraphql(call, open, services);
};

const profile: Schema<Caller> = {
  query: {
    // The user's record is spread in whole, so a field added to `User` can be queried here by its
    // name. The `[0]!` holds because `membershipsOf` returns at least one membership: a school for
    // the first teacher, the public organisation for the others.
    getUserProfile: (_, { user, services }) => ({
      ...user,
      publicName: user.displayName,
      favoriteColor: null,
      marketingOptIn: false,
      defaultOrgPrn: membershipsOf(user, services)[0]!.prn,
      EULA: true,
      json: new JsonValue({}),
      panelPreference: {
        wallpaperUrl: null,
        json: new JsonValue({}),
        favoriteApps: [],
        palmRejection: true,
        brightness: 50,
        volume: 50,
      },
      avatar: { preSignedUrl: pictureAddress(user.id, services), preSignedUrlTtl: services.lifetimes.picture },
      flaggedForDeletion: false,
      shouldPromptForCloudDriveSetup: false,
      accountType: 'TEACHER',
    }),
    getPanelAppPreference: (args, { user, services }) => {
      const appId = appIdIn(args);
      const stored = services.file.records.preferences[user.id] ?? {};
      // An app that has stored nothing gets null, while a stored null comes back as an object
      // whose `json` is null. `Object.hasOwn` keeps inherited names such as `toString` from
      // counting as stored.
      return Object.hasOwn(stored, appId) ? { json: new JsonValue(stored[appId]) } : null;
    },
  },
  mutation: {
    updatePanelAppPreference: (args, { user, services }) => {
      const appId = appIdIn(args);
      const { json } = args.request as { json?: unknown };
      services.file.change(({ preferences }) => {
        // Copies the user's other apps along, so that just this app's entry is replaced. A request
        // without `json` stores null, which still counts as an entry.
        preferences[user.id] = { ...preferences[user.id], [appId]: json ?? null };
      });
      return { json: new JsonValue(json) };
    },
    deletePanelAppPreference: (args, { user, services }) => {
      const appId = appIdIn(args);
      services.file.change(({ preferences }) => {
        // Takes this app's entry out and keeps the rest. An app without an entry changes nothing,
        // and a user without preferences ends up with an empty object.
        const { [appId]: _, ...rest } = preferences[user.id] ?? {};
        preferences[user.id] = rest;
      });
      return { json: null };
    },
  },
};

const suite: Schema<Caller> = {
  query: {},
  mutation: {
    registerInterest: ({ app }, { user, services }) => {
      // The word has to stand bare in the query: `app: AMPLIRO` arrives as an `EnumValue`, a
      // quoted "AMPLIRO" as a string, which is refused.
      if (!(app instanceof EnumValue) || app.name !== 'AMPLIRO') {
        throw new Error('Argument "app" has an invalid value; expected a value of type "App".');
      }
      const now = new Date().toISOString();
      return services.file.change(({ interests }) => {
        const known = interests.find((one) => one.profileId === user.id && one.app === app.name);
        // Asking again changes the existing record in place, so a user has one record for an app
        // and `createdOn` keeps the first time.
        if (known) return Object.assign(known, { lastUpdatedOn: now });
        const fresh = { profileId: user.id, app: app.name, createdOn: now, lastUpdatedOn: now };
        interests.push(fresh);
        return fresh;
      });
    },
  },
};

const open: Schema<Services> = {
  query: {
    getConfig: (_, { file }) => ({
      telemetry: {
        implementation: 'GOOGLE_ANALYTICS',
        blacklistedEvents: [],
        ...file.records.analytics,
        mixpanelToken: file.records.credentials.ohdev.mixpanelToken,
      },
    }),
  },
};

/**
 * A missing `request` is read as an empty object and so ends in the same error as a missing
 * `appId`. The fields call this while `answerGraphql` runs them, so the error reaches the client
 * in `errors`.
 */
function appIdIn({ request }: Args): string {
  const { appId } = (request ?? {}) as { appId?: unknown };
  if (typeof appId !== 'string' || appId === '')
    throw new Error('Field "appId" of required type "String!" was not provided.');
  return appId;
}
