/** The methods of the directory server (`bouncer`) and of a room's server (`room`). */
export const JSONRPCMethods = {
  bouncer: {
    users: {
      getMyProfile: 'bouncer.users.getMyProfile',
      updateMyProfile: 'bouncer.users.updateMyProfile',
    },
    rooms: {
      join: 'bouncer.rooms.join',
      getUserRooms: 'boucer.rooms.getUserRooms', // the servers spell it so
      getPendingRooms: 'bouncer.rooms.getPendingRooms',
    },
  },
  room: {
    message: {
      write: 'room.message.write',
      read: 'room.message.read',
    },
    section: {
      updateProfile: 'room.section.updateProfile',
      users: 'room.section.getUsers',
      join: 'room.section.join',
    },
  },
} as const;
