/*
 * Puts up the two pop-ups for logging in and for changing a password, and gives callers promises
 * instead of the forms themselves. What is typed goes into the models at each input, and the
 * buttons call the models' handlers, so the sheets hold no state of their own. `showLogin` and
 * `checkUser` share one model and one sheet, and differ in how they read its answer.
 */
import { createEffect, on, Show, type JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import { Button, FormGroup, PasswordField, renderOver, Sheet, TextField } from '../../ui'
import '../setUp.css'
import type { CheckedUser } from './login'
import { createLogin, createPasswordChange } from './loginModel'

function LoginSheet({ model }: { model: ReturnType<typeof createLogin> }): JSX.Element {
  const { login, setLogin } = model
  // Serves both the opening of the sheet and Enter in the user name, which moves on to the
  // password instead of logging in.
  const typePassword = (): void => document.getElementById('txtPassword')?.focus()
  // Whoever logs in again only types the password.
  createEffect(on(() => login.shown, (shown) => {
    // `on` tracks `shown` alone. If the user name were tracked as well, the first letter typed
    // into an empty field would throw the focus into the password. The microtask puts the focus
    // off until the current update is through, when the sheet can take it.
    if (shown && login.username) queueMicrotask(typePassword)
  }))
  return (
    <Sheet id="loginForm" title={Lang.trans('Login')} open={login.shown} onClose={model.cancel}>
      <FormGroup title={login.who}>
        <TextField id="username" label={Lang.trans('username')} value={login.username} autocomplete="username"
          onEnter={typePassword} onInput={(username) => setLogin({ username })} />
        <PasswordField id="txtPassword" label={Lang.trans('password')} value={login.password}
          autocomplete="current-password" onEnter={model.loginHandler} onInput={(password) => setLogin({ password })} />
      </FormGroup>
      <footer class="sheetButtons">
        <Button look="action" onPress={model.cancel}>{Lang.trans('Cancel')}</Button>
        <Show when={login.offersDemo}>
          <Button look="action" onPress={model.demoLogin}>{Lang.trans('Demo_Login')}</Button>
        </Show>
        <Button look="confirm" onPress={model.loginHandler}>{Lang.trans('Login')}</Button>
      </footer>
    </Sheet>
  )
}

/**
 * Compares nothing itself: all three entries go to the model as typed, and `validarPasswd` gets to
 * judge them. Enter submits from the last field only.
 */
function ChangeSheet({ model }: { model: ReturnType<typeof createPasswordChange> }): JSX.Element {
  const { change, setChange } = model
  return (
    <Sheet id="changeForm" title={Lang.trans('ch_pwd')} open={change.shown} onClose={model.cancel}>
      <FormGroup>
        <PasswordField id="txtOldPassword" label={Lang.trans('Current')} placeholder={Lang.trans('current password')}
          autocomplete="current-password" value={change.txtOldPassword}
          onInput={(txtOldPassword) => setChange({ txtOldPassword })} />
        <PasswordField id="newpassword" label={Lang.trans('New')} placeholder={Lang.trans('new password')}
          autocomplete="new-password" value={change.newpassword}
          onInput={(newpassword) => setChange({ newpassword })} />
        <PasswordField id="confirmpassword" label={Lang.trans('Confirm')} placeholder={Lang.trans('confirm password')}
          autocomplete="new-password" value={change.confirmpassword}
          onInput={(confirmpassword) => setChange({ confirmpassword })} onEnter={model.validarPasswd} />
      </FormGroup>
      <footer class="sheetButtons">
        <Button look="action" onPress={model.cancel}>{Lang.trans('Cancel')}</Button>
        <Button look="confirm" onPress={model.validarPasswd}>{Lang.trans('Change')}</Button>
      </footer>
    </Sheet>
  )
}

export interface LoginForms {
  /** The user's own login; false when cancelled. */
  showLogin(): Promise<boolean>
  /** Another person's name and password for one action; the user stays logged in. */
  checkUser(who: string): Promise<CheckedUser | false>
  /**
   * Resolves without a value, so a caller can't tell from it whether the password was changed.
   */
  showchange(reset?: boolean): Promise<void>
}

/** Builds both pop-ups, over whatever screen is there. */
export function frmLogin(): LoginForms {
  const login = createLogin()
  const change = createPasswordChange()
  renderOver(() => <><LoginSheet model={login} /><ChangeSheet model={change} /></>)
  return {
    // The model can also answer with a checked person, so only an exact `true` counts as the
    // user's own login.
    showLogin: async () => (await login.open()) === true,
    async checkUser(who) {
      const user = await login.open(who)
      // A plain `true` or `false` isn't an object and comes out as false; what passes is the
      // person's data.
      return typeof user === 'object' && user
    },
    showchange: change.showchange,
  }
}
