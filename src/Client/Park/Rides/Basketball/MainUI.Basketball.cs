namespace Client;

public sealed partial class MainUI
{
    public UIBasketballMachine basketball;

    /// <summary>During a game at a basketball machine, shows the controls for aiming instead of those for walking.</summary>
    private void ShowBasketballControls(bool isPlaying)
    {
        if (isPlaying) basketball.GameStart();
        else basketball.GameEnd();
        SetBindBoxState(!isPlaying && BlindBoxDataManager.IsShowBlindBoxModel());
        ForceUpdateCpPetUI();
        canvasInput.SetInputBtnState(!isPlaying, false, false, false);
    }
}
