/*
 * Shows a bath whose state lives in PetDataManager.PetHouseBathe and is shared by both partners.
 * Clicks and strokes only send requests through GameService; the view changes when
 * PetDogHouseBatheUpdate reads the new state and passes it to ShowLather or ShowRinsing. The stage
 * runs from idle through shampoo and shower to finish, and m_BathStateEnum also tells the washing
 * code in OnFrame which tool is in use. Only the partner for whom IsSelfSubModel is true may wash.
 */
using DefProto;
using BatheOp = DefProto.PetHouse.Types.BatheOp;

namespace Client;

/// <summary>The view in which players bathe the dog. They use shampoo first, and then the shower until all foam is gone.</summary>
public sealed partial class UIDogBathroom : Component
{
    private const int FullLather = 100;

    public SceneObject m_Shampoo;
    public SceneObject m_ShowerNozzie;
    public SceneObject m_ShampooNormal;
    public SceneObject m_ShampooSelect;
    public SceneObject m_ShowerNormal;
    public SceneObject m_ShowerSelcet;
    public Animator call;

    private BatheOp m_BathStateEnum;
    private CPDogShampoo? m_CpDogShampoo;
    private bool m_IsCleanUp;

    private static PetDataManager Pets => PetDataManager.Instance;

    private static PetDog? Dog => SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>()?.petDog;

    /// <summary>Returns how many spots on the dog are covered with foam.</summary>
    /// <param name="shampooedPercent">How much of the dog has been shampooed, as a percentage.</param>
    /// <param name="totalSpots">The number of foam spots on the whole dog.</param>
    public static int CountFoamSpots(int shampooedPercent, int totalSpots) => (int)(shampooedPercent * 0.01f * totalSpots - 1) + 1;

    public void OnClickShampoo()
    {
        // CanWash comes first, so a player who may not wash gets its message at any stage.
        if (CanWash() && m_BathStateEnum == BatheOp.BoIdle) GameService.Instance.CSPetHouseBathe(BatheOp.BoSwitchShampoo);
    }

    public void OnClickShower()
    {
        if (!CanWash()) return;
        // The animation doubles as the permission to shower: ShowLather turns it on when the
        // lather is full, and ShowRinsing turns it off.
        if (call.Enabled) GameService.Instance.CSPetHouseBathe(BatheOp.BoSwitchShower);
        else if (m_BathStateEnum == BatheOp.BoIdle || (m_BathStateEnum == BatheOp.BoShampoo && Pets.PetHouseBathe?.Progress < FullLather))
            Util.ShowFlyText("请先使用香波！");
    }

    public void OnClickBack()
    {
        if (Pets.HasPet && m_IsCleanUp) Util.ShowFlyText($"{Pets.DogName}好像心情非常愉快！");
        // Nothing is lost if the dog is clean, and the player who is washing may stop without
        // being asked.
        if (m_IsCleanUp || Pets.IsSelfSubModel())
        {
            EndBath();
            return;
        }
        // If the partner is washing the dog, ask for confirmation, because leaving ends the bath for both.
        AutoClose.When(
            DogCare.AskQuestion($"TA正在给{Pets.DogName}洗澡，现在返回就洗不完了。", "返回", EndBath, "再等等"),
            () => m_IsCleanUp || !Object.IsActiveInTree);
    }

    /// <summary>
    /// Tells whether one spot has been rinsed according to the shared state, while m_IsCleanUp
    /// stands for the whole dog. Without bath data, the comparison with true makes the result
    /// false.
    /// </summary>
    public bool IsCleanUp(int spotIndex) => Pets.PetHouseBathe?.Part.Contains(spotIndex) == true;

    protected override void OnCreate()
    {
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.PetDogHouseBatheUpdate, PetDogHouseBatheUpdate);
        // Bath data can arrive before the dog exists, and then there is no foam to show. Running
        // the update again after the dog's creation makes up for that.
        events.AddListener(EventType.AfterPetDogInit, PetDogHouseBatheUpdate);
        events.AddListener(EventType.ParkBathCleanUp, ParkBathCleanUp);
    }

    protected override void OnEnable()
    {
        m_IsCleanUp = false;
        HideTools();
        HighlightShower(false);
        SetShampooSelectState(false);
        SetShowerSelectState(false);
        // This comes last, because it draws the current stage over the cleared view; the resets
        // above would wipe it out.
        PetDogHouseBatheUpdate();
    }

    private static void EndBath() =>
        GameService.Instance.CSPetHouseSubModel(PetHouse.Types.SubModelType.SmtBathe, PetHouse.Types.SubModelOp.SmoLeave);

    private static bool CanWash()
    {
        if (Pets.IsSelfSubModel()) return true;
        Util.ShowFlyText("需要CP进行操作。");
        return false;
    }

    private void SetShampooSelectState(bool chosen) => (m_ShampooSelect.IsActive, m_ShampooNormal.IsActive) = (chosen, !chosen);

    private void SetShowerSelectState(bool chosen) => (m_ShowerSelcet.IsActive, m_ShowerNormal.IsActive) = (chosen, !chosen);

    /// <summary>Highlights the shower button, so that the player uses the shower next.</summary>
    private void HighlightShower(bool isHighlighted)
    {
        call.Enabled = isHighlighted;
        // The animator may stop partway through a change of size, so restore the normal scale.
        if (!isHighlighted) call.Transform.LocalScale = Vector3.One;
        SetShowerSelectState(isHighlighted);
    }

    private void PetDogHouseBatheUpdate()
    {
        if (Pets.PetHouseBathe is not { } bath) return;
        // The foam belongs to the dog object, so look it up again if that object has been replaced
        // or wasn't there before.
        if (!m_CpDogShampoo.IsAlive()) m_CpDogShampoo = Dog?.m_CPDogShampoo;
        // Operations without a case below change only this field.
        m_BathStateEnum = bath.Operation;
        switch (bath.Operation)
        {
            case BatheOp.BoIdle:
                m_IsCleanUp = false;
                SetShampooSelectState(false);
                m_CpDogShampoo?.RemoveAllChildEffect(false);
                break;
            case BatheOp.BoShampoo:
                ShowLather(bath.Progress);
                break;
            case BatheOp.BoShower:
                ShowRinsing(bath);
                break;
            case BatheOp.BoFinish:
                HideTools();
                m_IsCleanUp = true;
                break;
        }
    }

    private void ShowLather(int shampooedPercent)
    {
        // With 30 spots, 0% gives -1 + 1 = 0 spots, 1% gives -0.7, cut to 0, + 1 = 1, and 25%
        // gives 6.5, cut to 6, + 1 = 7. So the first bit of progress already shows foam. Without a
        // foam object the total is 0 and so is the result, which is why the loop body can rely on
        // the object.
        for (var i = 0; i < CountFoamSpots(shampooedPercent, m_CpDogShampoo?.GetFoamTransCount() ?? 0); i++)
            m_CpDogShampoo!.AddChildEffect(i);
        SetShampooSelectState(true);
        if (shampooedPercent == 0) Util.ShowFlyText("在狗狗身上滑动打上泡沫");
        // Without this step OnClickShower would never ask the server for the shower.
        if (shampooedPercent >= FullLather) HighlightShower(true);
    }

    private void ShowRinsing(SCPetHouseBathePush bath)
    {
        // Players who have just entered the room see no foam yet, so add the spots that are left.
        for (var i = 0; i < m_CpDogShampoo?.GetFoamTransCount(); i++)
        {
            if (IsCleanUp(i)) m_CpDogShampoo.RemoveChildEffect(i);
            else m_CpDogShampoo.AddChildEffect(i);
        }
        // The dog is clean when as many spots are rinsed as exist. The flag lets this happen once,
        // though further pushes may repeat the full list. Without a foam object the count is null
        // and never matches.
        if (!m_IsCleanUp && bath.Part.Count == m_CpDogShampoo?.GetFoamTransCount())
        {
            m_IsCleanUp = true;
            m_CpDogShampoo.RemoveAllChildEffect(true);
            Util.ShowFlyText("等它甩甩水……", 2);
        }
        SetShampooSelectState(false);
        HighlightShower(false);
        // This must follow HighlightShower(false), which also deselects the shower button.
        SetShowerSelectState(true);
    }

    private void ParkBathCleanUp()
    {
        m_ShowerNozzie.IsActive = false;
        // Only reports the end of the bath. The tools are put away when the shared state comes
        // back as BoFinish.
        GameService.Instance.CSPetHouseBathe(BatheOp.BoFinish);
    }
}
