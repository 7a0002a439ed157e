/*
 * Renders a cue model with a camera of its own and shows the result as a flat picture in the
 * lobby. SetData is the way in: the first call with a real cue builds the stage and its camera,
 * and later calls replace the model only when the cue ID changes. The stage, the picture and the
 * last cue ID are kept between calls, and OnDestroy releases the picture and the stage.
 */
namespace Client;

/// <summary>The picture and the name of a cue in the billiards lobby.</summary>
public sealed class UIBilliardCueItem : Component
{
    private const string CueViewPath = "Assets/GameRes/Team/Billiard/Prefabs/CueView.prefab";
    private const int PictureSize = 512;
    private const float StageSpacing = 20;

    public SceneObject _SelectCueBtnObj;
    public Picture _CueRawImage;
    public Text _NameTxt;

    private SceneObject? _CameraView;
    private SceneObject? _CueCameraObj;
    private UIBilliardFormTeam? _UIFormTeam;
    private CameraPicture? picture;
    private int shownCue;

    /// <summary>Shows a team's cue.</summary>
    /// <param name="index">0 for the left team, 1 for the right team, 2 for a team that is waiting for opponents.</param>
    public void SetData(bool isShowSelectBtn, int cueId, UIBilliardFormTeam formTeam, int index)
    {
        // An ID of 0 stands for no cue. Returning here leaves an item hidden if the lobby hid it
        // before the call.
        if (cueId == 0) return;
        _UIFormTeam = formTeam;
        _SelectCueBtnObj.IsActive = isShowSelectBtn;
        Object.IsActive = true;
        if (_CameraView is null) CreateCueView(index);
        // shownCue starts at 0, which never gets this far, so the first cue is loaded in any case.
        // Repeated lobby updates with the same cue don't reload the model.
        if (shownCue != cueId) ShowCueRawImage(cueId);
    }

    public void OnClickSelectCue() => _UIFormTeam?.OnClickChg();

    protected override void OnDestroy()
    {
        picture?.Dispose();
        Util.DestroySceneObject(_CameraView);
    }

    private void CreateCueView(int viewIndex)
    {
        _CameraView = ResourceManager.Instance.LoadSceneObject(CueViewPath);
        if (_CameraView is not { } view || view.GetBelow<Camera>() is not { } camera) return;
        // Indexes 0, 1 and 2 put the stages at x = 0, 20 and 40, so the lobby's cues don't stand
        // in one spot.
        view.Transform.Position = new Vector3(StageSpacing * viewIndex, 600, 0);
        camera.Target = _CueRawImage.Source = picture = new CameraPicture(PictureSize, PictureSize);
    }

    private void ShowCueRawImage(int cueId)
    {
        shownCue = cueId;
        Util.DestroySceneObject(_CueCameraObj);
        _CueCameraObj = CueManager.Instance.GetCueObj(cueId);
        if (_CameraView?.FindBelow("Cue") is { } place) _CueCameraObj?.SetParent(place);
        _NameTxt.Value = TableManager.Instance.GetBilliards_CueByID(cueId)?.Name ?? "";
    }
}
