/*
 * Lays out the cues of the shop in a row and renders them through a camera into a picture that the
 * shop's UI displays. Create connects the view to its UI, which OnStart needs, and OnStart builds
 * the row once. After that, UpdateCuesPos runs in each frame and on cue events, placing the cues
 * according to the UI's scroll strip and announcing a newly selected cue.
 */
namespace Client;

/// <summary>The row of cues in the cue shop, with the selected cue in front.</summary>
public sealed class CueShopView : Component
{
    private const string Folder = "Assets/GameRes/Team/Billiard/Prefabs/";
    private const float dx = 1.8f;
    private const float dz = 1;

    public SceneObject centreObj;
    public Camera cam;

    private readonly List<(int Id, SceneObject Thing)> AllCue = [];
    private UIBilliardCueShop ui = null!;
    private CameraPicture? picture;
    /// <summary>
    /// Starts at -1, which matches no cue, so that the first selection is announced even if it is
    /// index 0.
    /// </summary>
    private int currentCueView = -1;

    public static CueShopView? Create(UIBilliardCueShop shop)
    {
        if (ResourceManager.Instance.LoadSceneObject(Folder + "CueShopView.prefab")?.Get<CueShopView>() is not { } view) return null;
        view.ui = shop;
        return view;
    }

    public void UpdateCues() => UpdateCuesPos();

    protected override void OnStart()
    {
        cam.Target = picture = new CameraPicture(720, 1024);
        ui.SetViewTexture(picture);
        var cues = CueManager.Instance;
        // Owned cues come first, then the others for sale, both by ascending ID. Owning 5 and 2
        // with 2 and 3 for sale gives 2, 5, 3.
        foreach (var id in cues.OwnCues.Keys.Order().Concat(cues.AllCues.Keys.Except(cues.OwnCues.Keys).Order())) AddCue(id);
        // Makes the first layout below jump to the cue in use.
        cues.BusyingCueId = cues.CurrentSelfCueId;
        EventDispatcher.Instance.AddListener(EventType.BilliardTeamUpdateOwnCues, UpdateCues);
        EventDispatcher.Instance.AddListener<int>(EventType.BilliardTeamCurrentUsingCue, UpdateUsingCue);
        UpdateCuesPos();
    }

    protected override void OnDestroy()
    {
        picture?.Dispose();
    }

    protected override void OnFrame() => UpdateCuesPos();

    private void UpdateUsingCue(int previousCueId) => UpdateCuesPos();

    private void AddCue(int cueId)
    {
        var row = TableManager.Instance.GetBilliards_CueByID(cueId);
        // A cue that can't be loaded is left out of AllCue, so positions in the row are indexes
        // into AllCue and not into the ID lists.
        if (row is null
            || CueManager.Instance.GetCueObj(cueId) is not { } cue
            || ResourceManager.Instance.LoadSceneObject(Folder + "CueBg.prefab") is not { } plate)
            return;
        plate.SetParent(Object);
        cue.SetParent(plate.FindBelow("Cue") ?? plate);
        plate.FindBelow("Name")?.Get<TextInWorld>()?.Text = row.Name ?? "";
        plate.FindBelow("Grade")?.Get<SpriteInWorld>()?.Sprite = CueManager.Instance.GetCueGrade(row.ID);
        AllCue.Add((cueId, plate));
    }

    private void UpdateCuesPos()
    {
        var cues = CueManager.Instance;
        if (cues.BusyingCueId != 0)
        {
            var index = AllCue.FindIndex(cue => cue.Id == cues.BusyingCueId);
            if (index >= 0) ui.strip.JumpTo(index);
            // Cleared even if the cue isn't in the row. Otherwise the strip would jump back in
            // each frame and the player couldn't scroll.
            cues.BusyingCueId = 0;
        }
        // At least 1, so that a single cue doesn't cause a division by zero.
        var steps = Math.Max(AllCue.Count - 1, 1);
        var center = centreObj.Transform.Position;
        for (var i = 0; i < AllCue.Count; i++)
        {
            // With 5 cues and a ratio of 0.5, index 3 gets 0.75 - 0.5 = 0.25, which places it 2.25
            // along x and 1.25 along z from the centre.
            var offset = (float)i / steps - ui.strip.Ratio;
            AllCue[i].Thing.Transform.Position = center + AllCue.Count * new Vector3(dx * offset, 0, dz * MathF.Abs(offset));
            // Show only the selected cue and its neighbours, because the names of the others would be cut off.
            AllCue[i].Thing.IsActive = MathF.Abs(offset) * steps < 1.75f;
        }
        if (AllCue.Count == 0 || ui.strip.NearestIndex == currentCueView) return;
        // Stored before the event goes out, so a listener that calls UpdateCues doesn't trigger
        // the same event again.
        currentCueView = ui.strip.NearestIndex;
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardTeamCueShopCurrentView, AllCue[currentCueView].Id);
    }
}
