type DeviceName = 'microphone' | 'camera';

const unsupported = 'Only the browser environment is supported';

/** What the engine asks the page about cameras and microphones. None of it waits, and none throws. */
export const deviceHooks = {
  /** Tells whether the page may use each of them, now and after every change. */
  WatchMediaPermissions(callback: (name: DeviceName, state: PermissionState) => void): void {
    const permissions = globalThis.navigator?.permissions;
    if (!permissions) {
      console.error(unsupported);
      return;
    }
    for (const name of ['microphone', 'camera'] as const) {
      permissions.query({ name: name as PermissionName }).then(
        (status) => {
          callback(name, status.state);
          status.addEventListener('change', () => callback(name, status.state));
        },
        (error: Error) => console.error(`Failed to query ${name} permissions (${error.message})`),
      );
    }
  },

  /** Tells whenever a device was plugged in or pulled out. */
  WatchMediaDevices(callback: () => void): void {
    const devices = globalThis.navigator?.mediaDevices;
    if (devices) devices.addEventListener('devicechange', () => callback());
    else console.error(unsupported);
  },

  /** Ids and groups of the cameras, then those of the microphones. A capture card is no camera. */
  RequestAreDevicesAvailable(
    callback: (
      videoIds: readonly string[] | undefined,
      videoGroups: readonly string[] | undefined,
      audioIds: readonly string[] | undefined,
      audioGroups: readonly string[] | undefined,
    ) => void,
  ): void {
    const devices = globalThis.navigator?.mediaDevices;
    if (!devices?.enumerateDevices) {
      console.error('enumerateDevices() not supported');
      return;
    }
    devices.enumerateDevices().then(
      (all) => {
        const cameras = all.filter(
          ({ kind, label }) => kind === 'videoinput' && !label.toLowerCase().includes('hdmi capture'),
        );
        const microphones = all.filter(({ kind }) => kind === 'audioinput');
        const idsOf = (found: typeof all) => found.map(({ deviceId }) => deviceId);
        const groupsOf = (found: typeof all) => found.map(({ groupId }) => groupId);
        callback(idsOf(cameras), groupsOf(cameras), idsOf(microphones), groupsOf(microphones));
      },
      (error) => {
        console.error(error);
        callback(undefined, undefined, undefined, undefined);
      },
    );
  },

  /** Answers nothing when the user or the system refuses. Ids may be empty. */
  RequestMediaStream(
    type: 'audio' | 'video',
    videoId: string,
    audioId: string,
    isAudioPermitted: boolean,
    callback: (stream: MediaStream | undefined) => void,
  ): void {
    const wantsAudio = type === 'audio' || isAudioPermitted;
    const hasNoId = !videoId && !audioId;
    const plainSound = { echoCancellation: true, noiseSuppression: false, autoGainControl: false };
    const constraints: MediaStreamConstraints = {
      video: videoId ? { deviceId: { exact: videoId } } : type === 'video',
      audio: audioId ? { deviceId: { exact: audioId } } : wantsAudio && (hasNoId ? plainSound : true),
    };
    // Without a secure address there are no devices at all.
    Promise.resolve()
      .then(() => navigator.mediaDevices.getUserMedia(constraints))
      .then(callback, (error) => {
        console.error(error);
        callback(undefined);
      });
  },
};
