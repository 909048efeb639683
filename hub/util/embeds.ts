/**
 * Builds player and thumbnail addresses for YouTube and SoundCloud, and the catalog fields of a
 * YouTube widget. Ids are percent-encoded where they enter a path, and URLSearchParams encodes the
 * query values, so each id must be passed in unencoded.
 */
const hosts = {
  video: 'https://www.youtube-nocookie.com',
  thumbnail: 'https://i.ytimg.com',
  audio: 'https://w.soundcloud.com',
  tracks: 'https://api.soundcloud.com',
};

export function youtubeEmbedUrl(videoId: string, controls = false, autoplay = true): string {
  // YouTube loops a single video only if the playlist parameter repeats its id.
  const query = new URLSearchParams({
    controls: controls ? '1' : '0',
    autoplay: autoplay ? '1' : '0',
    rel: '0',
    loop: '1',
    playlist: videoId,
  });
  return `${hosts.video}/embed/${encodeURIComponent(videoId)}?${query}`;
}

export function youtubeThumbnailUrl(videoId: string): string {
  return `${hosts.thumbnail}/vi/${encodeURIComponent(videoId)}/maxresdefault.jpg`;
}

export function createYoutubeWidgetMetadata(videoId: string, controls?: boolean, autoplay?: boolean) {
  // Omitted arguments arrive as undefined and so take the defaults of youtubeEmbedUrl: no
  // controls, but autoplay.
  return {
    type: 'youtube',
    entry: youtubeEmbedUrl(videoId, controls, autoplay),
    name: 'Youtube Video',
    lockAspectRatio: true,
    minSize: { width: 480, height: 310 },
    defaultSize: { width: 720, height: 445 },
  };
}

export function soundcloudEmbedUrl(trackId: string, autoPlay = true): string {
  const track = `${hosts.tracks}/tracks/${encodeURIComponent(trackId)}`;
  const query = new URLSearchParams({
    auto_play: String(autoPlay),
    color: '#ff5500',
    show_comments: 'false',
    show_user: 'false',
    show_reposts: 'false',
    show_teaser: 'false',
    hide_related: 'true',
    visual: 'true',
  });
  // The player needs a readable track address, in which only the colon of the scheme is encoded.
  return `${hosts.audio}/player/?url=${track.replace(':', '%3A')}&${query}`;
}
