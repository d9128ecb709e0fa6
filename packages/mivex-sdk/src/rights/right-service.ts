import { getStrategyHelperFactory } from '../helpers/get-strategy-helper-factory.ts';
import { required, requiredDefined } from '../helpers/required.ts';
import { toRoomId } from '../helpers/room-id.ts';
import type { RoomId, Strategies, StrategiesReturn } from '../models/index.ts';
import type { FetchRoomService } from '../network/fetch-room-service.ts';
import { executeRules, executeStrategiesWithCache } from '../strategies/execute-strategies.ts';
import {
  extractBlockchainWalletAddressWhoAuthorizedProxyWallet,
  isProxyWalletAuthorized,
  proxyWalletAuthorisationStatus,
  verifyPayloadSignatures,
} from './authorizations.ts';

type Rules = ReturnType<typeof getStrategyHelperFactory>;

interface RoomQuestion {
  roomId: RoomId;
  /** The wallet that asks to enter. Without one, only rules that everybody meets are met. */
  address?: string;
}

interface SectionQuestion extends RoomQuestion {
  sectionId: string;
}

export interface SectionRights {
  /** Whether the section may be read, which is enough to join it. */
  isAuthorized: boolean;
  read: StrategiesReturn;
  write: StrategiesReturn;
}

export interface FullRoomStrategies {
  roomId: RoomId;
  room: StrategiesReturn;
  /** By section id. */
  sections: Record<string, SectionRights>;
}

/** Who may do what in a room, and for whom a proxy wallet may act. */
export class RightService {
  static readonly proxyWalletAuthorisationStatus = proxyWalletAuthorisationStatus;
  static readonly isProxyWalletAuthorized = isProxyWalletAuthorized;
  static readonly extractBlockchainWalletAddressWhoAuthorizedProxyWallet =
    extractBlockchainWalletAddressWhoAuthorizedProxyWallet;
  static readonly verifyPayloadSignatures = verifyPayloadSignatures;

  readonly proxyWalletAuthorisationStatus = proxyWalletAuthorisationStatus;
  readonly isProxyWalletAuthorized = isProxyWalletAuthorized;
  readonly isProxyWallet = isProxyWalletAuthorized;
  readonly verifyPayloadSignatures = verifyPayloadSignatures;

  readonly #rooms: FetchRoomService;

  constructor(rooms: FetchRoomService) {
    this.#rooms = rooms;
  }

  canJoinRoom(question: RoomQuestion): Promise<StrategiesReturn> {
    return this.#answer(question, (rules) => rules.getRoomStrategies());
  }

  async canReadSection({ sectionId, ...question }: SectionQuestion): Promise<StrategiesReturn> {
    requireRoomId(question.roomId);
    requireSectionId(sectionId);
    return this.#answer(question, (rules) => rules.getSectionReadStrategies(sectionId));
  }

  async canWriteSection({ sectionId, ...question }: SectionQuestion): Promise<StrategiesReturn> {
    requireRoomId(question.roomId);
    requireSectionId(sectionId);
    return this.#answer(question, (rules) => rules.getSectionWriteStrategies(sectionId));
  }

  async canJoinSection(question: SectionQuestion): Promise<SectionRights> {
    const [read, write] = await Promise.all([this.canReadSection(question), this.canWriteSection(question)]);
    return { isAuthorized: read.isAuthorized, read, write };
  }

  /** The rights in the room and in each of its sections. Those without rules of their own share the room's verdict. */
  async fullRoomStrategies({ roomId, address }: RoomQuestion): Promise<FullRoomStrategies> {
    const room = await this.canJoinRoom({ roomId, address });
    const sections = (await this.#rulesFor({ roomId, address })).getSections();
    for (const { id } of sections) requireSectionId(id);

    const own = sections.flatMap(({ read, write }) => [read, write]).filter((rule) => rule !== undefined);
    const verdicts = await executeRules(own, tokenIdOf(roomId), true);
    const verdictOf = new Map(own.map((rule, position) => [rule, verdicts[position]!]));
    const verdictOn = (rule?: Strategies): StrategiesReturn => (rule ? verdictOf.get(rule)! : room);
    const rights = sections.map((section) => {
      const [read, write] = [verdictOn(section.read), verdictOn(section.write)];
      return [section.id, { isAuthorized: read.isAuthorized, read, write }];
    });
    return { roomId, room, sections: Object.fromEntries(rights) };
  }

  async #answer(question: RoomQuestion, choose: (rules: Rules) => Strategies): Promise<StrategiesReturn> {
    return executeStrategiesWithCache(choose(await this.#rulesFor(question)), tokenIdOf(question.roomId));
  }

  async #rulesFor({ roomId, address }: RoomQuestion): Promise<Rules> {
    requireRoomId(roomId);
    // Without a list, the addresses that the description holds would count as the caller's.
    return getStrategyHelperFactory(await this.#rooms.fetchRoom(roomId), [address ?? '']);
  }
}

const tokenIdOf = (roomId: RoomId): string => String(toRoomId(roomId));

function requireRoomId(roomId: RoomId): void {
  requiredDefined(roomId, 'roomId must be defined');
}

/** Without an id the room's rule would count, and a forged request may say 0 for the section "0". */
function requireSectionId(sectionId: string): void {
  required(Boolean(sectionId), 'sectionId must be defined');
}
