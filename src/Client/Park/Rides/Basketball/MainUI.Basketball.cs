namespace Client;

public sealed partial class MainUI
{
    public UIBasketballMachine basketball;

    /// <summary>Whoever throws balls has the aim on the screen in place of everything that moves them.</summary>
    private void ShowBasketball(bool isPlaying)
    {
        if (isPlaying) basketball.GameStart();
        else basketball.GameEnd();
        SetBindBoxState(!isPlaying && BlindBoxDataManager.IsShowBlindBoxModel());
        ForceUpdateCpPetUI();
        canvasInput.SetInputBtnState(!isPlaying, false, false, false);
    }
}
