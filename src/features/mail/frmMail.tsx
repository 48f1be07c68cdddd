/*
 * Draws the mail form as one sheet whose fields show and change a single store held by the mail
 * model. Typing goes through setForm, the buttons call close and send, and no state is kept here.
 * The mode picks the upper part: a call back asks for phone, language, severity and time, while
 * the other two modes show an address and a subject. The sheet appears as soon as the store's
 * isOpen turns true.
 */
import { Show, type JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import {
  Button, FormGroup, MailField, PhoneField, renderOver, SelectField, Sheet, TextArea, TextField, textOptions,
} from '../../ui'
import './mail.css'
import { callTimes, createMailForm, languages, severities, type MailForm } from './mailForm'
import type { MailScreen } from './screens'

/** To whom, and what about. */
const Heading = ({ model: { form, setForm, pickAddress } }: { model: MailForm }): JSX.Element => (
  <>
    <MailField id="toeMail" label={Lang.trans('To')} value={form.to} disabled={form.mode === 'database'}
      onInput={(to) => setForm({ to })}>
      <Show when={form.mode === 'free'}>
        <Button id="btnemailbookmk" icon="addressbook" label={Lang.trans('Contacts')} onPress={pickAddress} />
      </Show>
    </MailField>
    <TextField id="subjecteMail" label={Lang.trans('Subject')} value={form.subject} disabled={form.mode === 'database'}
      onInput={(subject) => setForm({ subject })} />
    <Show when={form.mode === 'database'}>
      <TextField id="emailattachment" label={Lang.trans('Attachment')} value={Lang.trans('Database File')} disabled
        onInput={() => {}} />
    </Show>
  </>
)

/**
 * form is the store itself, so these fields stay live as long as its properties are read inside
 * the JSX. Taking phone or time out in the parameters would freeze them at their first value.
 */
const CallBack = ({ model: { form, setForm } }: { model: MailForm }): JSX.Element => (
  <>
    <PhoneField id="phoneeMail" label={Lang.trans('Phone')} value={form.phone} autocomplete="tel"
      onInput={(phone) => setForm({ phone })} />
    <SelectField id="languageeMail" label={Lang.trans('Language')} options={textOptions(languages)}
      value={form.language} onChange={(language) => setForm({ language })} />
    <SelectField id="severityeMail" label={Lang.trans('Severity')} options={severities()}
      value={form.severity} onChange={(severity) => setForm({ severity })} />
    <SelectField id="timeeMail" label={Lang.trans('call_time')} options={callTimes()} value={form.time}
      onChange={(time) => setForm({ time })} />
  </>
)

/**
 * Closing the sheet goes through stepBack, which may ask first, while Cancel empties the form at
 * once. The message takes the focus only if an address is filled in already.
 */
const MailView = ({ model }: { model: MailForm }): JSX.Element => (
  <Sheet id="eMail" title={model.form.title} full open={model.form.isOpen} onClose={model.stepBack}>
    <div class="mail">
      <FormGroup>
        <Show when={model.form.mode === 'callBack'} fallback={<Heading model={model} />}>
          <CallBack model={model} />
        </Show>
      </FormGroup>
      <TextArea id="txteMailMessage" label={Lang.trans('Message')} value={model.form.message}
        autofocus={model.form.to !== ''} onInput={(message) => model.setForm({ message })} />
      <footer class="sheetButtons">
        <Button look="action" onPress={model.close}>{Lang.trans('Cancel')}</Button>
        <Button look="confirm" onPress={model.send}>{Lang.trans('Send')}</Button>
      </footer>
    </div>
  </Sheet>
)

/** Builds the form, over whatever screen is there. */
export function frmMail(): MailScreen {
  // The sheet and the two functions returned share this one model, so each opening refills the
  // sheet that is already rendered.
  const model = createMailForm()
  renderOver(() => <MailView model={model} />)
  return { createEmail: model.createEmail, resume: model.resume }
}
