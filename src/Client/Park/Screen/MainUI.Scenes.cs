namespace Client;

/// <summary>Decides which controls the main screen shows in each scene and on each ride.</summary>
public sealed partial class MainUI
{
    public SceneObject m_TopRightObj;
    public SceneObject ownCard;
    public SceneObject mapBtn;
    public SceneObject m_ManualButtonObj;
    public SceneObject BulletCommentObj;

    /// <summary>Hides the given parts of the main screen while the player is busy, and shows the others.</summary>
    internal void HideControls(ScreenControls hiddenControls)
    {
        Hide(canvasInput.Object, hiddenControls.HasFlag(ScreenControls.Moving));
        Hide(m_TopRightObj, hiddenControls.HasFlag(ScreenControls.Menu));
        Hide(ownCard, hiddenControls.HasFlag(ScreenControls.Card));
        Hide(m_BindBoxObj, hiddenControls.HasFlag(ScreenControls.Card));

        static void Hide(SceneObject? part, bool isHidden)
        {
            if (part is null) return;
            var group = part.Get<AlphaGroup>() ?? part.Add<AlphaGroup>();
            (group.Alpha, group.TakesPointer) = (isHidden ? 0 : 1, !isHidden);
            part.Get<CornerPlace>()?.Enabled = !isHidden;
        }
    }

    private void OnEnterScene(SceneType lastSceneType) => UpdateLayout();

    private void UpdateLayout()
    {
        var scene = SceneMan.Instance.GetCurrentSceneType();
        var isPark = scene == SceneType.ParkScene;
        BulletCommentObj.IsActive = scene == SceneType.StageScene;
        joystickPanel.IsActive = scene != SceneType.PetHomeScene;
        ownCard.IsActive = scene != SceneType.ParkourScene;
        m_TopRightObj.IsActive = scene is not (SceneType.ParkourScene or SceneType.PetHomeScene or SceneType.EliminateScene);
        TopRightEliminate.IsActive = scene == SceneType.EliminateScene;
        UpdateParkourControls(scene == SceneType.ParkourScene);
        if (scene != SceneType.EliminateScene) SetLevelTxt("");
        mapBtn.IsActive = m_ManualButtonObj.IsActive = isPark;
        SetBindBoxState(
            BlindBoxDataManager.IsShowBlindBoxModel() && !(scene == SceneType.ParkourScene && ParkourDataManager.Instance.IsFennikLogin()));
        canvasInput.SetInputBtnState(scene != SceneType.PetHomeScene, false, scene == SceneType.EliminateScene, false);
        if (!isPark) GameManager.Instance.RemoveGuideArrow();
        UpdateActivityBtns();
    }

    /// <summary>Updates the couple's lucky bag, because the server may have turned this feature on or off.</summary>
    private void FeatureStateChange()
    {
        if (ParkDataManager.Instance.CurrentFacilityState != FacilityType.TbasketballMachine)
            SetBindBoxState(BlindBoxDataManager.IsShowBlindBoxModel());
    }

    private void UpdateFacilityState(FacilityType currentRide, FacilityType previousRide)
    {
        m_TopRightObj.IsActive = ParkDataManager.Instance.IsShowRightUI();
        // The player doesn't need the walking keys while sitting.
        walkKeys.IsActive = currentRide == FacilityType.Tidle;
        if (currentRide != FacilityType.TpopUpBucket && previousRide == FacilityType.TpopUpBucket)
        {
            ClearActivityBtn();
            return;
        }
        // Continue only when a game at a basketball machine begins or ends.
        if (currentRide == previousRide
            || (currentRide != FacilityType.TbasketballMachine && previousRide != FacilityType.TbasketballMachine)) return;
        mapBtn.IsActive = m_ManualButtonObj.IsActive = joystickPanel.IsActive = currentRide != FacilityType.TbasketballMachine;
        ShowBasketballControls(currentRide == FacilityType.TbasketballMachine);
    }
}
