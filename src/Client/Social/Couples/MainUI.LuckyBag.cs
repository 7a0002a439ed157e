namespace Client;

/// <summary>The couple's lucky bag on the main screen.</summary>
public sealed partial class MainUI
{
    public SceneObject? m_BindBoxObj;

    public void SetBindBoxState(bool show) => m_BindBoxObj?.IsActive = show;

    /// <summary>Stars fly to the bag.</summary>
    /// <param name="callback">Runs when they have arrived.</param>
    public void PlayFlayEffectToCpBlindBox(Action? callback)
    {
        if (m_BindBoxObj?.Get<UIBindBox>()?.m_BoxImage.Get<UIRect>() is { } bag)
            PlayFlyEffect(UIRoot.Instance.m_Effect!.Get<UIRect>()!.FromSurface(bag.ToSurface(bag.Corner + bag.Actual / 2)), callback);
        else callback?.Invoke();
    }
}
