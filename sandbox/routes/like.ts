import { SimpleLike } from '../../src/model/marked_object'
import { route, type Call } from '../api'
import { likedObjects } from '../likes'
import { like } from '../post_notices'

const change = (isLike: boolean) => (call: Call) =>
  like(call, call.body.integer('objectType'), call.body.text('objectId'), isLike)

route('/like/add_like', change(true))
route('/like/delete_like', change(false))

route('/like/get_simple_likes', ({ user, world }) => ({
  likes: [...likedObjects(world).values()]
    .filter(({ likers }) => likers.has(user.id))
    .map(({ objectType, objectId, likers }) =>
      SimpleLike.of({ objectType, objectId, createdAt: likers.get(user.id) }),
    ),
}))
