import {
  MetadataNotification,
  NotificationDomain,
  ProjectOrientation,
  ProjectRatio,
  type ProjectUIOptions,
  uiOptionNames,
} from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import { fieldsOf, type StateOf } from './fields.ts';
import { isValidNameString, sanitizeNameString } from './project-name.ts';

const { mirror, mirrorChoice } = fieldsOf((context: ProjectContext) => context.metadata);

const noOptions = Object.freeze(Object.fromEntries(uiOptionNames.map((name) => [name, false]))) as ProjectUIOptions;

const fields = {
  name: mirror('name', ''),
  size: mirror('size', { width: 0, height: 0 }),
  initialSize: mirror('initialSize', { width: 0, height: 0 }),
  orientation: mirrorChoice('orientation', ProjectOrientation.Landscape),
  ratio: mirrorChoice('ratio', ProjectRatio.Standard),
  primaryUIOptions: mirror('primaryUIOptions', noOptions),
  restrictedUIOptions: mirror('restrictedUIOptions', noOptions),
};

export type MetadataState = StateOf<typeof fields>;
export const defaultMetadataState: Readonly<MetadataState> = initialStateOf(fields);

const MetadataFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.Metadata]: { [MetadataNotification.DidChange]: 'all' },
});

/** The project's name and size, and what its pages hide. */
export class MetadataModule extends MetadataFields {
  readonly sanitizeNameString = sanitizeNameString;
  readonly isValidNameString = isValidNameString;

  setName(name: string): void {
    if (this.context?.metadata) this.context.rename(sanitizeNameString(name));
  }

  changeOrientation(orientation: ProjectOrientation): Promise<boolean> {
    return this.changeSizeFor(orientation);
  }

  changeRatio(ratio: ProjectRatio, third?: unknown): Promise<boolean> {
    return this.changeSizeFor(undefined, ratio, third);
  }

  /** Rejects without a project. */
  changeSizeFor(orientation?: ProjectOrientation, ratio?: ProjectRatio, third?: unknown): Promise<boolean> {
    return this.context?.changeSizeFor(orientation, ratio, third) ?? Promise.reject();
  }

  changePrimaryUIOptions(options: Partial<ProjectUIOptions>): boolean {
    return this.context?.changePrimaryUIOptions(options) ?? false;
  }

  changeRestrictedUIOptions(options: Partial<ProjectUIOptions>): boolean {
    return this.context?.changeRestrictedUIOptions(options) ?? false;
  }
}
