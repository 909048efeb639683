/** Sounds and films on boards: a page whose boards have none doesn't load it. */
import type { CreateDomains } from '../door/domains.ts';
import { Multimedia } from './multimedia.ts';

export const mediaDomains: CreateDomains = { multimedia: () => new Multimedia() };
