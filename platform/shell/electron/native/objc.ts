import koffi, { type LibraryHandle } from 'koffi';
import type { LoadLibrary } from './win32.ts';

/** An address in this process; 0n is a null pointer. */
export type Pointer = bigint;

const objcLibrary = '/usr/lib/libobjc.A.dylib';
const graphicsLibrary = '/System/Library/Frameworks/CoreGraphics.framework/CoreGraphics';

/** Type encoding of a method that takes one object and returns nothing. */
const oneObject = 'v@:@';

/**
 * Calls the Objective-C runtime of macOS. The same function sends every message, so it is declared once for each
 * signature.
 */
export class Objc {
  readonly #register: (name: string) => Pointer;
  readonly #getClass: (name: string) => Pointer;
  readonly #allocateClass: (superclass: Pointer, name: string, extraBytes: number) => Pointer;
  readonly #registerClass: (made: Pointer) => void;
  readonly #addMethod: (made: Pointer, selector: Pointer, implementation: Pointer, types: string) => boolean;
  readonly #replaceMethod: (made: Pointer, selector: Pointer, implementation: Pointer, types: string) => Pointer;
  readonly #toObject: (self: Pointer, selector: Pointer) => Pointer;
  readonly #toNumber: (self: Pointer, selector: Pointer) => number;
  readonly #toFlag: (self: Pointer, selector: Pointer) => number;
  readonly #toNothing: (self: Pointer, selector: Pointer) => void;
  readonly #objectToObject: (self: Pointer, selector: Pointer, argument: Pointer) => Pointer;
  readonly #objectToNothing: (self: Pointer, selector: Pointer, argument: Pointer) => void;
  readonly #textToObject: (self: Pointer, selector: Pointer, argument: string) => Pointer;
  readonly #numberToNothing: (self: Pointer, selector: Pointer, argument: number) => void;
  readonly #numberToFlag: (self: Pointer, selector: Pointer, argument: number) => number;
  readonly #numberToObject: (self: Pointer, selector: Pointer, argument: number) => Pointer;
  readonly #fourToNothing: (self: Pointer, selector: Pointer, ...four: Pointer[]) => void;

  /** Throws if the system has no such runtime. */
  constructor(load: LoadLibrary = koffi.load) {
    const library = load(objcLibrary);
    const message = (result: string, ...args: readonly string[]) =>
      library.func('objc_msgSend', result, ['void *', 'void *', ...args]);
    this.#register = library.func('sel_registerName', 'void *', ['const char *']);
    this.#getClass = library.func('objc_getClass', 'void *', ['const char *']);
    this.#allocateClass = library.func('objc_allocateClassPair', 'void *', ['void *', 'const char *', 'size_t']);
    this.#registerClass = library.func('objc_registerClassPair', 'void', ['void *']);
    const method = ['void *', 'void *', 'void *', 'const char *'];
    this.#addMethod = library.func('class_addMethod', 'bool', method);
    this.#replaceMethod = library.func('class_replaceMethod', 'void *', method);
    this.#toObject = message('void *');
    this.#toNumber = message('uint64');
    // On Intel, a `BOOL` is only the lowest byte of the answer. The others can have any value.
    this.#toFlag = message('uint8');
    this.#toNothing = message('void');
    this.#objectToObject = message('void *', 'void *');
    this.#objectToNothing = message('void', 'void *');
    this.#textToObject = message('void *', 'const char *');
    this.#numberToNothing = message('void', 'uint64');
    this.#numberToFlag = message('uint8', 'uint64');
    this.#numberToObject = message('void *', 'uint64');
    this.#fourToNothing = message('void', 'void *', 'void *', 'void *', 'void *');
  }

  classOf(name: string): Pointer {
    return this.#getClass(name);
  }

  selector(name: string): Pointer {
    return this.#register(name);
  }

  object(self: Pointer, name: string, argument?: Pointer | string | number): Pointer {
    const selector = this.#register(name);
    if (argument === undefined) return this.#toObject(self, selector);
    if (typeof argument === 'string') return this.#textToObject(self, selector, argument);
    if (typeof argument === 'number') return this.#numberToObject(self, selector, argument);
    return this.#objectToObject(self, selector, argument);
  }

  number(self: Pointer, name: string): number {
    return this.#toNumber(self, this.#register(name));
  }

  flag(self: Pointer, name: string, argument?: number): boolean {
    const selector = this.#register(name);
    return (argument === undefined ? this.#toFlag(self, selector) : this.#numberToFlag(self, selector, argument)) !== 0;
  }

  tell(self: Pointer, name: string, ...args: readonly Pointer[] | readonly [number]): void {
    const selector = this.#register(name);
    const [first] = args;
    if (first === undefined) this.#toNothing(self, selector);
    else if (typeof first === 'number') this.#numberToNothing(self, selector, first);
    else if (args.length === 1) this.#objectToNothing(self, selector, first);
    else this.#fourToNothing(self, selector, ...(args as Pointer[]));
  }

  /**
   * Creates an object whose only method calls `heard`. If the suite's program was loaded before, a class of this name
   * may exist: then its objects call `heard` from now on, and `isNew` is false.
   */
  listener(className: string, method: string, heard: () => void): Listener {
    const callback = koffi.register(heard, koffi.pointer(listenerType()));
    const selector = this.#register(method);
    const made = this.#allocateClass(this.#getClass('NSObject'), className, 0);
    if (made) {
      this.#addMethod(made, selector, callback, oneObject);
      this.#registerClass(made);
    } else this.#replaceMethod(this.#getClass(className), selector, callback, oneObject);
    const object = this.object(this.object(this.#getClass(className), 'alloc'), 'init');
    return { object, selector, isNew: made !== 0n && made !== null, release: () => koffi.unregister(callback) };
  }
}

export interface Listener {
  readonly object: Pointer;
  readonly selector: Pointer;
  readonly isNew: boolean;
  /** Frees the object. It must not receive messages afterwards. */
  release(): void;
}

/** Returns a function that reads the id of the active Space. It uses two functions that macOS may lack. */
export function loadActiveSpace(load: LoadLibrary = koffi.load): () => number {
  let library: LibraryHandle;
  try {
    library = load(graphicsLibrary);
    const connection: () => number = library.func('CGSMainConnectionID', 'uint32', []);
    const active: (connection: number) => number = library.func('CGSGetActiveSpace', 'uint64', ['uint32']);
    return () => active(connection());
  } catch (error) {
    console.warn('The Spaces of this desktop can’t be told apart:', error);
    return () => 0;
  }
}

let declared: ReturnType<typeof koffi.proto> | undefined;

function listenerType() {
  declared ??= koffi.proto('void TessaroListener(void *self, void *selector, void *argument)');
  return declared;
}
