export function isMobileDevice(): boolean {
  return ask(
    (agent) =>
      /micromessenger|webbrowser|windows phone|blackberry|ipod|iphone|webos/.test(agent) ||
      (agent.includes('android') && agent.includes('mobile')),
  );
}

export function isTabletDevice(): boolean {
  return ask(
    (agent) =>
      /ipad|tablet|kindle|playbook|silk|puffin/.test(agent) ||
      /android(?!.*mobile)/.test(agent) ||
      /windows(?!.*phone).*touch/.test(agent) ||
      // An iPad reports itself as a desktop Mac, but it has a touch screen.
      (/macintosh|mac os x/.test(agent) && navigator.maxTouchPoints > 2),
  );
}

export function isTouchDevice(): boolean {
  return isMobileDevice() || isTabletDevice();
}

export function isWindowsDevice(): boolean {
  return ask((agent) => /win32|win64|windows|wince/.test(agent));
}

/** Returns false if the user agent can't be read. */
function ask(test: (userAgent: string) => boolean): boolean {
  try {
    return test(navigator.userAgent.toLowerCase());
  } catch {
    return false;
  }
}
