/*
 * Leads a couple through two rounds: first both agree to the dog, then both enter the same name.
 * Each round keeps one answer per partner, where null means that none has come yet. The player's
 * own answers are stored once PetDataManager reports success, and the partner's arrive as events;
 * after each one, CheckConfirmState or CheckNameState decides what follows. Begin resets both
 * rounds and must run before any answer is applied. The window closes when someone declines, when
 * the adoption is cancelled, or when the couple has a pet.
 */
using AdoptType = DefProto.PetHouse.Types.AdoptType;

namespace Client;

/// <summary>Asks both partners whether to adopt a dog, and what to call it. They must agree on both.</summary>
public sealed class UIConfirmDog : UIPopWindow
{
    private const int MaxNameLength = 6;
    /// <summary>
    /// The error code for which OnClickEnsure tells the player that the name contains a forbidden
    /// word.
    /// </summary>
    private const string Banned = "OBE-527";

    public Text m_TitileTxt;
    /// <summary>
    /// The title for the first round; m_InputDogTitle replaces it when the naming round starts.
    /// </summary>
    public string m_SelectDogTitle = "";
    public string m_InputDogTitle = "";
    /// <summary>
    /// Holds the controls for the first round, and m_EnsureObj those for the naming round. Each is
    /// hidden once the player's answer has been accepted.
    /// </summary>
    public SceneObject m_SelectObj;
    public SceneObject m_EnsureObj;

    /// <summary>The player's answer, followed by their partner's.</summary>
    public UIConfirmDogItem[] m_UIConfirmDogItemArray = [];
    public DogPicture dogPicture;

    private bool? cpHasConfirm;
    private bool? selfHasConfirm;
    private string? cpInputName;
    private string? selfInputName;

    private static PetDataManager Pets => PetDataManager.Instance;

    private UIConfirmDogItem selfDogItem => m_UIConfirmDogItemArray[0];

    private UIConfirmDogItem cpDogItem => m_UIConfirmDogItemArray[1];

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.ConfirmAdoptDog, Begin);
        events.AddListener<bool>(EventType.CpConfirmAdoptDog, OnCpConfirm);
        events.AddListener<string>(EventType.CpConfirmDogName, OnCpInputName);
        events.AddListener(EventType.AdoptDogCancel, OnAdoptCancel);
        events.AddListener(EventType.PetDogInfoUpdate, OnAdoptInfoUpdate);
        // Begin erases both answers, so it has to come before the cached answer is applied below.
        Begin();
        // The partner may have answered before this window was listening. Only an AtConfirm push
        // carries an answer, so others are ignored.
        if (Pets.CacheAdoptPushInfo is not { Type: AdoptType.AtConfirm } answer) return;
        OnCpConfirm(answer.Agree);
        Pets.ClearCacheAdoptPushInfo();
    }

    /// <summary>Players who close the window decline the dog.</summary>
    public override void OnBtnClose()
    {
        // The window closes without waiting for the reply, so there is nothing left to do in the
        // callback.
        Pets.ConfirmCurrentDog(false, () => { });
        Close();
    }

    public void OnClickConfirm() => SendAdoptionAnswer(true);

    public void OnClickThink() => SendAdoptionAnswer(false);

    /// <summary>Asks both partners again, because the window may have shown another dog before.</summary>
    private void Begin()
    {
        selfHasConfirm = cpHasConfirm = null;
        selfInputName = cpInputName = null;
        m_SelectObj.IsActive = true;
        m_EnsureObj.IsActive = false;
        Show(selfDogItem, DataManager.Instance.uid);
        Show(cpDogItem, DataManager.Instance.CPId);
        m_TitileTxt.Value = m_SelectDogTitle;
        dogPicture.Show(Pets.WaitConfirmAdoptDog);

        static void Show(UIConfirmDogItem item, long uid)
        {
            item.SetPlayerItem(uid);
            item.SetInputState(false);
            item.SetStateTxtState(true);
            item.SetStateTxt("未选择");
        }
    }

    public void OnClickEnsure()
    {
        var name = selfDogItem.GetInputStringInfo();
        // A faulty name is never sent. JudgeInputName has already told the player why, and the
        // input stays open.
        if (!JudgeInputName(name)) return;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_CLICK, ("ui_name", "name_pet"), ("param1", name));
        Pets.ConfirmCurrentDogName(name, () =>
        {
            // The reply can arrive after the window has closed, for example because the partner
            // went offline.
            if (!IsAlive) return;
            selfInputName = name;
            m_EnsureObj.IsActive = false;
            selfDogItem.SetInputState(false);
            selfDogItem.SetStateTxtState(true);
            selfDogItem.SetStateTxt(name);
            CheckNameState();
        }, (code, _) =>
        {
            if (code == Banned) Util.ShowFlyText("名字中不能包含敏感字");
        });
    }

    /// <summary>Returns whether a dog's name has one to six Chinese characters. If not, tells the player what is wrong.</summary>
    public static bool JudgeInputName(string? name)
    {
        // The order matters: the first check rules out null before Length is read, and only the
        // first fault is shown. A blank name counts as empty, and a name of seven characters as
        // too long, whatever they are.
        var fault = string.IsNullOrWhiteSpace(name) ? "名字不能为空"
            : name.Length > MaxNameLength ? "名字最多6个字"
            : Util.IsChinese(name) ? null
            : "名字只能使用汉字";
        Util.ShowFlyText(fault);
        return fault is null;
    }

    private void SendAdoptionAnswer(bool agree) => Pets.ConfirmCurrentDog(agree, () =>
    {
        if (!IsAlive) return;
        // The answer counts only from here on, after the request has succeeded. Until then the
        // buttons stay visible and the player can try again.
        selfHasConfirm = agree;
        selfDogItem.SetStateTxt(agree ? "同意" : "不同意");
        m_SelectObj.IsActive = false;
        CheckConfirmState();
    });

    private void OnCpConfirm(bool agree)
    {
        cpHasConfirm = agree;
        cpDogItem.SetStateTxt(agree ? "同意" : "不同意");
        CheckConfirmState();
    }

    private void CheckConfirmState()
    {
        // The adoption ends as soon as one partner declines.
        if (selfHasConfirm == false || cpHasConfirm == false)
        {
            Util.ShowFlyText("您与您的CP并未达成共识");
            Close();
            return;
        }
        // One answer is still missing. If the player agreed and the partner's answer is null,
        // neither value equals false, so the code gets here and waits.
        if (selfHasConfirm is null || cpHasConfirm is null) return;
        // The player's state text makes way for the input field. The partner's text stays, because
        // it will show the name they enter.
        selfDogItem.SetInputState(true);
        selfDogItem.SetStateTxtState(false);
        cpDogItem.SetStateTxt("未输入");
        m_SelectObj.IsActive = false;
        m_EnsureObj.IsActive = true;
        m_TitileTxt.Value = m_InputDogTitle;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "name_pet"));
    }

    private void OnCpInputName(string name)
    {
        // The partner's name is shown at once, even if the player hasn't entered one, so that the
        // player can enter the same.
        cpDogItem.SetStateTxt(name);
        cpInputName = name;
        CheckNameState();
    }

    private void CheckNameState()
    {
        // Equal names need no action here, because OnAdoptInfoUpdate closes the window when the
        // pet exists. If one partner entered "旺财" and the other "小黑", the code goes on and the
        // round restarts.
        if (string.IsNullOrEmpty(selfInputName) || string.IsNullOrEmpty(cpInputName) || selfInputName == cpInputName) return;
        // Both names are dropped, so that a new name isn't compared with the other partner's
        // rejected one.
        selfInputName = cpInputName = null;
        cpDogItem.SetStateTxt("未输入");
        m_EnsureObj.IsActive = true;
        selfDogItem.SetInputState(true);
        selfDogItem.SetStateTxtState(false);
        Util.ShowFlyText("您与您的cp并未达成共识，请重新输入");
    }

    private void OnAdoptCancel()
    {
        Close();
        Util.ShowFlyText("您的cp已离线");
    }

    private void OnAdoptInfoUpdate()
    {
        // An update that arrives before the couple has a pet must not end the naming.
        if (Pets.HasPet) Close();
    }
}
