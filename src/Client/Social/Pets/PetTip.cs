/*
 * Chooses the picture in the bubble from two sources: the dog's lasting needs and a short
 * confusion that takes priority. Both arrive as events, and isShowTemporaryTip keeps ShowNeed from
 * replacing the confusion before OnFrame has counted down its time. The bubble follows the dog
 * after each frame.
 */
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client;

/// <summary>A bubble above the dog. It shows what the dog needs, or that it is confused or misses the absent partner.</summary>
[RunsAt(RunsAtAttribute.AfterCamera)]
public sealed class PetTip : AdvanceComponent
{
    /// <summary>
    /// A value of 49 still counts as low, and 50 doesn't.
    /// </summary>
    private const double LowValue = 49;
    private const float ConfusionTime = 4;

    public Vector3 tipOffset = new(0, 0.4f, 0);
    public Image m_StateImg;
    public SceneObject m_StateObj;
    public Sprite spMood;
    public Sprite spClean;
    public Sprite spSatiety;
    public Sprite ConfuseNormal;
    public Sprite ConfuseMan;
    public Sprite ConfuseWoman;

    private bool isShowTemporaryTip;
    private float showTemporaryTipTimer;

    protected override void OnStart()
    {
        m_StateObj.IsActive = false;
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, ShowNeed);
        EventDispatcher.Instance.AddListener<int>(EventType.PetDogConfuse, ShowConfusion);
        ShowNeed();
    }

    protected override void OnFrame()
    {
        // The timer runs down only while a confusion is shown, because the first condition ends
        // the check otherwise.
        if (!isShowTemporaryTip || (showTemporaryTipTimer -= World.Time.Delta) > 0) return;
        // Must be cleared before ShowNeed, which returns early while it is set.
        isShowTemporaryTip = false;
        ShowNeed();
    }

    protected override void OnAfterFrame()
    {
        if (SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>()?.petDog is { IsAlive: true } dog)
            PetBubble.TryMoveAbove(Object, dog.Transform.Position + tipOffset, World.Visuals.MainCamera);
    }

    private void ShowNeed()
    {
        var pets = PetDataManager.Instance;
        if (isShowTemporaryTip || pets.PetDogData is not { } dog) return;
        m_StateObj.IsActive = false;
        if (pets.PetHouseInfo is not { Model: PetModel.PmNormal, SubModel: SubModelType.SmtNone }) return;
        // Only one need fits in the bubble, and hunger comes first: with food at 30 and
        // cleanliness at 10 it shows spSatiety.
        if (dog.FoodValue <= LowValue) Show(spSatiety);
        else if (dog.CleanValue <= LowValue) Show(spClean);
        else if (dog.FeelValue <= LowValue) Show(spMood);
    }

    /// <summary>
    /// A new confusion during an old one starts the full time again.
    /// </summary>
    private void ShowConfusion(int missesPartner)
    {
        m_StateObj.IsActive = false;
        (isShowTemporaryTip, showTemporaryTipTimer) = (true, ConfusionTime);
        var data = DataManager.Instance;
        if (missesPartner != 1) Show(ConfuseNormal);
        else
        {
            // Without a portrait for the partner, the picture depends on the partner's sex, and
            // each value other than UsFemale gives ConfuseMan.
            Show(
                (data.CpAvatar > 0 ? Util.GetHeadPic(data.CpAvatar) : null)
                    ?? (data.CPSex == DefProto.UserSex.UsFemale ? ConfuseWoman : ConfuseMan));
        }
    }

    private void Show(Sprite picture)
    {
        m_StateImg.Sprite = picture;
        m_StateObj.IsActive = true;
    }
}
