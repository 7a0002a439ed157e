/*
 * Places up to three candidate dogs in the pet home scene and lets the player inspect, stroke,
 * swap and propose them. ChangeCandidateDog builds the dogs from PetDataManager's list, and one
 * index ties a dog to its pose, its button and its entry in that list. OnFrame turns a touch into
 * a selection, which ShowLayout and the home controller's interact mode reflect until
 * OnClickReback or DeselectDog undoes it. OnEnable and OnDisable work as a pair: they switch
 * adoption pushes between live events and the cache in PetDataManager.
 */
using AdoptType = DefProto.PetHouse.Types.AdoptType;
using PetModel = DefProto.PetHouse.Types.PetModel;

namespace Client;

/// <summary>
/// The view in which couples choose one of three dogs. Players can look at a dog closely, stroke it, and propose it to their partner.
/// </summary>
public sealed partial class UIAdopDog : UIPopWindow
{
    private const int Places = 3;
    private const float ButtonHeight = 0.8f;
    private const float MinPitch = 10;
    private const float MaxPitch = 70;
    private static readonly Vector3[] candidateDogPoses = [new(-1.6f, 0, 0), new(0, 0, 0), new(1.6f, 0, 0)];

    public SceneObject m_ExitObj;
    public SceneObject m_RebackObj;
    public SceneObject m_SelectObj;
    public SceneObject[] ChangeDogBtns = [];
    public SceneObject HandGo;
    public SceneObject Hint;

    private readonly PetDog?[] candidateDogs = new PetDog?[Places];
    /// <summary>
    /// Maps the ID of a dog's look to its place, which OnClickSelect sends as the choice. IDs of
    /// replaced dogs stay in here until OnEnable clears them.
    /// </summary>
    private readonly Dictionary<long, int> dogUniqIdToIndexDict = [];
    private bool hasGuideRotateOperator;
    private PetDog? selectDog;

    private static PetDataManager Pets => PetDataManager.Instance;

    private static ScenePetHomeController? Home => SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>();

    public void TryShowCandidates() => ChangeCandidateDog();

    public void PopConfirmView() => UIManager.Instance.OpenPopWindow(UIDef.UICPConfirmDog);

    /// <summary>Shows the three dogs that can be adopted. Replaces only those that have changed.</summary>
    public void ChangeCandidateDog()
    {
        for (var i = 0; i < Places && i < Pets.CandidateDogModelDatas.Count; i++)
        {
            var dogLook = Pets.CandidateDogModelDatas[i];
            if (candidateDogs[i] is { } before)
            {
                // A dog whose ID is unchanged stays in the scene, so a refresh doesn't end the
                // player's selection of it.
                if (before.DogModelDataUniqID == dogLook.Id) continue;
                // The selection must end before the dog is destroyed, or OnFrame and OnClickSelect
                // would go on using a destroyed object.
                if (before == selectDog) DeselectDog();
                Util.DestroySceneObject(before);
            }
            var dog = candidateDogs[i] = PetDog.CreateDog();
            dog.SetShowModel(dogLook);
            dog.Transform.Position = candidateDogPoses[i];
            dogUniqIdToIndexDict[dogLook.Id] = i;
        }
    }

    public void OnClickChangeOne(int index)
    {
        Track("change_pet", DataManager.Instance.CpAccount);
        // Clamping keeps the request within the three places: an index of 5 asks for place 2, and
        // -1 asks for place 0.
        Pets.QueryCandidateDog(Math.Clamp(index, 0, Places - 1));
    }

    public void OnClickSelect()
    {
        var data = DataManager.Instance;
        var isPartnerHere = data.HasCP && GameManager.Instance.GetPlayer(data.CPId) is not null;
        // The tracked value is "0" without a partner, "1" if the partner isn't in this game
        // session's player list, and "2" if they are.
        Track("choose_pet", isPartnerHere ? "2" : data.HasCP ? "1" : "0");
        // The select button is visible in both layouts, so clicks without a partner or without a
        // chosen dog do arrive and need an answer here.
        if (!data.HasCP) DogCare.ExplainPartnerNeeded("拥有cp才能领养狗狗");
        else if (Home is not { } home) return;
        else if (home.CurrentMode == PetModel.PmNormal) Util.ShowFlyText("请先选中一只小狗");
        else if (selectDog is { } dog) Pets.SelectCandidateDog(dogUniqIdToIndexDict.GetValueOrDefault(dog.DogModelDataUniqID));
    }

    public void OnClickReback()
    {
        // Stroking has to stop while the dog is still known, because the next line forgets it.
        if (selectDog is { } dog) StopStroking(dog);
        selectDog = null;
        ShowLayout(isDogSelected: false);
        Home?.EnterObserveMode(false);
    }

    public void OnClickExit() => DogCare.AskToReturnToPark();

    protected override void OnEnable()
    {
        base.OnEnable();
        // While this view is open, its ConfirmAdoptDog listener reacts to pushes directly.
        // OnDisable turns caching on again for the time when nobody listens here.
        Pets.NeedCacheAdoptPushInfo = false;
        EventDispatcher.Instance.AddListener(EventType.ReciveCandidateDog, ChangeCandidateDog);
        EventDispatcher.Instance.AddListener(EventType.ConfirmAdoptDog, PopConfirmView);
        ShowLayout(isDogSelected: false);
        Home?.EnterObserveMode(false);
        dogUniqIdToIndexDict.Clear();
        // A push may have arrived before this view opened. An empty cache or another type of push
        // needs no window.
        if (Pets.CacheAdoptPushInfo is not { Type: AdoptType.AtOpenConfirm or AdoptType.AtConfirm }) return;
        PopConfirmView();
        // Clear the cache only after opening the window, because UIConfirmDog.OnOpened looks there
        // for an answer that the partner has already given.
        Pets.ClearCacheAdoptPushInfo();
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        for (var i = 0; i < Places; i++)
        {
            Util.DestroySceneObject(candidateDogs[i]);
            // Empty slots make ChangeCandidateDog build new dogs when the view is used again.
            candidateDogs[i] = null;
        }
        selectDog = null;
        if (EventDispatcher.CheckNull()) return;
        EventDispatcher.RemoveListenersOf(this);
        Pets.NeedCacheAdoptPushInfo = true;
    }

    protected override void OnFrame()
    {
        // A touch that selects a dog doesn't also stroke it in the same frame.
        if (!TrySelectTouchedDog()) UpdateStroking();
        if (selectDog is not null && !banCameraRotate) PetHomeCameraController.Instance?.CameraRotateForNewControl(MinPitch, MaxPitch);
    }

    /// <summary>Keeps each button above its dog when the shape of the window changes.</summary>
    protected override void OnAfterFrame()
    {
        for (var i = 0; i < ChangeDogBtns.Length && i < Places; i++)
            PetBubble.TryMoveAbove(
                ChangeDogBtns[i], candidateDogPoses[i] + new Vector3(0, ButtonHeight, 0), PetHomeCameraController.Instance?.mainCamera);
    }

    private static void Track(string button, string value) =>
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_CLICK, ("ui_name", button), ("param1", value));

    private bool TrySelectTouchedDog()
    {
        // Dogs can be selected only in normal mode. Once one is selected, touches fall through to
        // UpdateStroking.
        if (!HasTouchBegun() || Home is not { CurrentMode: PetModel.PmNormal } home) return false;
        if (!DogCare.Touch(World.Input.PointerPosition, out var hit, out _) || hit.Object.GetAbove<PetDog>() is not { } dog) return false;
        selectDog = dog;
        home.EnterInteractMode(dog, false);
        ShowLayout(isDogSelected: true);
        // The flag isn't reset in OnDisable, so reopening this same view doesn't show the guide
        // again.
        if (!hasGuideRotateOperator) UIManager.Instance.OpenLevelWindow(UIDef.UIGuideRotate);
        hasGuideRotateOperator = true;
        return true;
    }

    private void DeselectDog()
    {
        // Interact mode is left while selectDog is still set; the field is cleared last.
        ClearInteractMode();
        ShowLayout(isDogSelected: false);
        LimitCameraRotate(true);
        Home?.EnterObserveMode(false);
        selectDog = null;
    }

    private void ShowLayout(bool isDogSelected)
    {
        m_RebackObj.IsActive = isDogSelected;
        m_SelectObj.IsActive = true;
        m_ExitObj.IsActive = Hint.IsActive = !isDogSelected;
        foreach (var button in ChangeDogBtns) button.IsActive = !isDogSelected;
    }
}
