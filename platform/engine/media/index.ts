/** Sounds and films on boards: a page whose boards have none doesn't load it. */
import type { CreateDomains } from '../door/domains.ts';
import type { Engine } from '../door/engine.ts';
import { filmWith } from '../kinds/film.ts';
import type { Kind } from '../kinds/kind.ts';
import { sound } from '../kinds/sound.ts';
import type { Project } from '../project.ts';
import type { MediaRecord } from '../records/index.ts';
import { FilmPlayer } from './film-player.ts';
import { mediaHooks } from './hooks.ts';
import { Multimedia } from './multimedia.ts';
import type { Player, PlayerEvents } from './player.ts';
import { SoundPlayer } from './sound-player.ts';

export interface MediaSupport {
  readonly kinds: readonly Kind<MediaRecord>[];
  readonly domains: CreateDomains;
}

/** What an engine needs for sounds and films. */
export function mediaSupport(engine: Engine): MediaSupport {
  const hooks = mediaHooks(engine.FS);
  let multimedia: Multimedia | undefined;

  function createPlayer(project: Project, { kind, file }: MediaRecord, events: PlayerEvents): Player | undefined {
    const blob = project.files.get(file);
    if (!blob) return;
    if (kind === 'sound') return engine.Howl && new SoundPlayer(engine.Howl, blob, events);
    const path = `/films/${crypto.randomUUID()}.mp4`;
    engine.FS.link(path, blob);
    try {
      return new FilmPlayer(hooks.MakeMediaElement('video', path), events);
    } finally {
      engine.FS.unlink(path);
    }
  }

  return {
    kinds: [filmWith((id) => multimedia?.pictureOf(id)), sound],
    domains: {
      multimedia: (project, notifications) => {
        multimedia = new Multimedia(project, notifications, (record, events) => createPlayer(project, record, events));
        return multimedia;
      },
    },
  };
}
