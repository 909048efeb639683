/** The browser's error codes for addresses that can't be reached. */
const failures: Record<string, [code: number, description: string]> = {
  ENOTFOUND: [-105, 'ERR_NAME_NOT_RESOLVED'],
  EAI_AGAIN: [-105, 'ERR_NAME_NOT_RESOLVED'],
  ECONNREFUSED: [-102, 'ERR_CONNECTION_REFUSED'],
  ECONNRESET: [-101, 'ERR_CONNECTION_RESET'],
  ETIMEDOUT: [-118, 'ERR_CONNECTION_TIMED_OUT'],
  EHOSTUNREACH: [-109, 'ERR_ADDRESS_UNREACHABLE'],
  ENETUNREACH: [-109, 'ERR_ADDRESS_UNREACHABLE'],
  CERT_HAS_EXPIRED: [-201, 'ERR_CERT_DATE_INVALID'],
  ERR_TLS_CERT_ALTNAME_INVALID: [-200, 'ERR_CERT_COMMON_NAME_INVALID'],
  DEPTH_ZERO_SELF_SIGNED_CERT: [-202, 'ERR_CERT_AUTHORITY_INVALID'],
  SELF_SIGNED_CERT_IN_CHAIN: [-202, 'ERR_CERT_AUTHORITY_INVALID'],
  UNABLE_TO_VERIFY_LEAF_SIGNATURE: [-202, 'ERR_CERT_AUTHORITY_INVALID'],
  OFFLINE: [-106, 'ERR_INTERNET_DISCONNECTED'],
  CANCELLED: [-20, 'ERR_BLOCKED_BY_CLIENT'],
};

export function describeFailure(error: unknown): [code: number, description: string] {
  // If several addresses of one name failed, there is an error for each. Take the first.
  const { code, errors } = error as { code?: string; errors?: { code?: string }[] };
  return failures[code ?? errors?.[0]?.code ?? ''] ?? [-2, 'ERR_FAILED'];
}

export class Unreachable extends Error {
  readonly code: 'OFFLINE' | 'CANCELLED' | 'ETIMEDOUT';

  constructor(code: Unreachable['code']) {
    super(code);
    this.code = code;
  }
}
