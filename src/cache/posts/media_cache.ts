import { OwnChanges } from '../../answers/own_changes'
import { account } from '../../model/account'
import { Chat, Media } from '../../model/chat'
import { ChatType } from '../../model/enum/chat_type'
import type { MediaPermissionType } from '../../model/enum/enums'
import { nowInSeconds } from '../../model/time'
import { oneOf, RecordTable } from '../database/record_table'

const medias = new RecordTable('media', Media, {
  media_id: ['id', 'TEXT UNIQUE'],
  user: 'JSON',
  content: 'TEXT',
  at_users: 'TEXT',
  video: 'JSON',
  audio: 'JSON',
  album_paths: 'JSON',
  permission_type: 'INTEGER',
  like_users: 'JSON',
  chats: 'JSON',
  total_chat_count: 'INTEGER',
  total_like_count: 'INTEGER',
  audio_like_count: 'INTEGER',
  content_like_count: 'INTEGER',
  created_at: 'INTEGER',
  updated_at: 'INTEGER',
  deleted_at: 'INTEGER',
})

const placeOf = ({ id, sender, chatUser, createdAt }: Chat) =>
  Chat.of({ id, sender, chatUser, createdAt, chatType: ChatType.Withdraw })

/** What has changed of posts on this phone: a page that was asked for before doesn't know of it. */
export const mediaChanges = new OwnChanges<Media>()

/** The first page of the feed, shown before the server answers. */
export const MediaCache = {
  createTableIfNotExists: () => medias.open(),

  /** These posts take the place of all others. */
  async insertMedias(list: Media[]): Promise<void> {
    // As they are now: the feed goes on to add comments that the server hasn't got.
    const rows = list.map(media => medias.toMap(media))
    const database = await medias.open()
    await database.batch(medias.replaceAll(rows))
  },

  getMedias: (): Promise<Media[]> => medias.find({ orderBy: 'id' }),

  async updatePermission(mediaId: string, permissionType: MediaPermissionType): Promise<void> {
    const database = await medias.open()
    await database.update('media', { permission_type: permissionType }, 'media_id = ?', [mediaId])
  },

  async deleteMedia(mediaId: string): Promise<void> {
    mediaChanges.note(mediaId, { deletedAt: nowInSeconds() })
    const database = await medias.open()
    await database.delete('media', 'media_id = ?', [mediaId])
  },

  /** Of a comment that was taken back only its place is left. */
  async withdrawChats(chatIds: string[]): Promise<void> {
    const database = await medias.open()
    const isRecalled = ({ id }: Chat) => chatIds.includes(id)
    for (const media of await MediaCache.getMedias()) {
      if (!media.chats.some(isRecalled)) continue
      media.chats = media.chats.map(chat => (isRecalled(chat) ? placeOf(chat) : chat))
      await database.update('media', { chats: medias.toMap(media).chats! }, 'media_id = ?', [media.id])
    }
  },

  /** Deletes the posts of these people, and those of other friends on which one of them has commented. */
  async deleteMediaInMediaUserIds(userIds: string[]): Promise<void> {
    const database = await medias.open()
    const involved = (await MediaCache.getMedias()).filter(
      ({ user, chats }) =>
        userIds.includes(user.id) ||
        (user.id !== account.loginUser?.id && chats.some(({ sender }) => userIds.includes(sender?.id ?? ''))),
    )
    const { where, args } = oneOf(
      'media_id',
      involved.map(({ id }) => id),
    )
    await database.delete('media', where, args)
  },
}
