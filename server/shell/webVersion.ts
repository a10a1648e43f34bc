import { route } from '@server/core/serve'

/** Links for people outside the company lead here. The browser keeps the page's address, which follows the "#". */
route('get', 'app/', http => http.redirect('/'))
