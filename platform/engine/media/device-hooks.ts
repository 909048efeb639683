type DeviceName = 'microphone' | 'camera';

const unsupported = 'Only the browser environment is supported';

/** The engine's access to cameras and microphones. No function blocks or throws. */
export const deviceHooks = {
  /** Reports the permission for camera and microphone, now and after every change. */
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

  /** Calls back when a device is connected or disconnected. */
  WatchMediaDevices(callback: () => void): void {
    const devices = globalThis.navigator?.mediaDevices;
    if (devices) devices.addEventListener('devicechange', () => callback());
    else console.error(unsupported);
  },

  /** Passes the ids and groups of the cameras, then those of the microphones. Capture cards don't count as cameras. */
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

  /** Passes undefined if the user or the system refuses. Ids may be empty. */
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
    // `mediaDevices` is missing on pages without a secure address, so this may throw.
    Promise.resolve()
      .then(() => navigator.mediaDevices.getUserMedia(constraints))
      .then(callback, (error) => {
        console.error(error);
        callback(undefined);
      });
  },
};
