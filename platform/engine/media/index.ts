/** Sounds, videos and cameras on boards. Loaded only by pages whose boards have any. */
import type { CreateDomains } from '../api/domains.ts';
import type { Engine } from '../api/engine.ts';
import type { Importer } from '../import/importer.ts';
import { cameraWith, filmWith, type Playback } from '../kinds/film.ts';
import type { Kind } from '../kinds/kind.ts';
import { soundWith } from '../kinds/sound.ts';
import type { Project } from '../project.ts';
import type { FileRecord } from '../records/index.ts';
import { CameraPlayer } from './camera-player.ts';
import { Conversions } from './conversions.ts';
import { deviceHooks } from './device-hooks.ts';
import { FilmPlayer } from './film-player.ts';
import { mediaHooks } from './hooks.ts';
import { mediaImporter } from './media-importer.ts';
import { Multimedia } from './multimedia.ts';
import type { Player, PlayerEvents } from './player.ts';
import type { PlayedRecord } from './project-players.ts';
import { SoundPlayer } from './sound-player.ts';

export interface MediaSupport {
  readonly kinds: readonly Kind[];
  readonly domains: CreateDomains;
  readonly importer: Importer;
  readonly conversions: Conversions;
}

/** Gives an engine sounds, videos and cameras. `muted` is called with each imported video whose sound can't be played. */
export function mediaSupport(engine: Engine, muted: (name: string) => void): MediaSupport {
  const hooks = mediaHooks(engine.FS);
  const conversions = new Conversions(engine.FS, hooks, () => engine.convertMultimedia);
  let multimedia: Multimedia | undefined;
  let project: Project | undefined;
  const playback: Playback = {
    playerOf: (id) => multimedia?.playerOf(id),
    nameOf: (file) => (project?.document.record(file) as FileRecord | undefined)?.name ?? '',
    toggle: (id) => multimedia?.toggle(id),
  };

  function createPlayer({ files }: Project, record: PlayedRecord, events: PlayerEvents): Player | undefined {
    if (record.kind === 'camera') return new CameraPlayer(events);
    const file = files.get(record.file);
    if (!file) return;
    if (record.kind === 'sound') return engine.Howl && new SoundPlayer(engine.Howl, file, events);
    const path = `/films/${crypto.randomUUID()}.mp4`;
    engine.FS.link(path, file);
    try {
      return new FilmPlayer(hooks.MakeMediaElement('video', path), events);
    } finally {
      engine.FS.unlink(path);
    }
  }

  deviceHooks.WatchMediaDevices(() => multimedia?.retryCameras());
  deviceHooks.WatchMediaPermissions((name, state) => {
    if (name === 'camera' && state === 'granted') multimedia?.retryCameras();
  });

  return {
    kinds: [filmWith(playback), cameraWith(playback), soundWith(playback)] as readonly unknown[] as readonly Kind[],
    domains: {
      multimedia: (opened, notifications) => {
        project = opened;
        multimedia = new Multimedia(opened, notifications, (record, events) => createPlayer(opened, record, events));
        return multimedia;
      },
    },
    importer: mediaImporter(engine.FS, hooks, conversions, muted),
    conversions,
  };
}
