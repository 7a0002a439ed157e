namespace Client;

/// <summary>The magic hat with which a player catches the opponent's shot in a duel, and throws it back.</summary>
public sealed class DuelEffectMagicHat : Component
{
    public Animator? HatAnimator;
    public Particles? ReboundFX;
    public SoundSource? ReboundAudio;

    public void PlayHatDefend() => Play("MagicHat");

    public void PlayHatRebound() => Play("MagicHat2");

    public void PlayEffect()
    {
        ReboundFX?.Play();
        ReboundAudio?.Play();
    }

    protected override void OnStart() => Object.GetBelow<AnimationHelper>()?.SetStepCallback(_ => PlayEffect());

    private void Play(string animationState)
    {
        if (IsAlive) HatAnimator?.Play(animationState);
    }
}
