export { joinCloud, type Membership } from './join-cloud.ts';
export { resolveLocalhostNames } from './localhost-names.ts';
export type { User } from './records.ts';
export { limits as roomLimits } from './rooms/limits.ts';
export type { FailRule } from './server/failures.ts';
export { type Cloud, startCloud } from './start-cloud.ts';
